import { useLease } from '../../core/currentness/useLease';
import { useIOSRouteFocus } from '../../ui/ios/routeContext';

/** A check for the controls of a sheet. It fails for good once the sheet, its route or the app was out of sight. */
export function useIOSPresentationScope(visible: boolean): () => boolean {
  const { focused } = useIOSRouteFocus();
  return useLease([], { active: visible && focused }).isCurrent;
}
