import { useLease } from './useLease';

/** A check that holds while the screen is attached and neither its scope nor `active` has changed. */
export const useIOSReadScope = (scopeKey: string, active: boolean): (() => boolean) =>
  useLease([scopeKey], { active, followsForeground: false }).isCurrent;
