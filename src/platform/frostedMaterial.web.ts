import type { FrostedMaterial } from './ports';

export const frostedMaterial: FrostedMaterial | null = (frost) => ({
  backdropFilter: `blur(${frost / 4}px)`,
});
