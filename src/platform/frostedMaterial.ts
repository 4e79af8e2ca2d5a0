import type { FrostedMaterial } from './ports';

/** The phone's build links no view that blurs what lies behind it. */
export const frostedMaterial: FrostedMaterial | null = null;
