import { useResolvedAppearance } from '../appearance/useAndroidAppearance';

/** The user's own wish or the phone's setting, either one. */
export function useReducedMotionPreference(): boolean {
  return useResolvedAppearance().reduceMotion;
}
