import { useSyncExternalStore } from 'react';

import type { MerchantApplicationDraft } from '../application/merchantApplicationDraft';
import type { ApplicationEditor } from './createApplicationEditor';

/** One value of the draft. The component is drawn again only when this one changes. */
export function useDraftValue<T>(
  { draft }: ApplicationEditor,
  select: (draft: MerchantApplicationDraft) => T,
): T {
  return useSyncExternalStore(draft.subscribe, () => select(draft.getSnapshot()));
}
