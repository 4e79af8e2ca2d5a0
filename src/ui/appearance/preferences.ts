/*
 * Defines the appearance record, its defaults and its checks. Stored text is parsed and then
 * passes the same check as a changed record, so what comes out has schema 1, a known style, whole
 * percentages and a boolean.
 */
import { isRecord, isSafeInteger } from '../../core/json';

export const ANDROID_APPEARANCE_STORAGE_KEY = 'ztv.android.appearance.v1';

/** In the order in which the settings offer them. */
export const androidAppearanceStyles = [
  { value: 'light', label: '浅色' },
  { value: 'dark', label: '暗色' },
  { value: 'goldglass', label: '魔色' },
] as const;

/**
 * Taken from the list above, so an entry added there widens this type as well.
 */
export type AndroidAppearanceStyle = (typeof androidAppearanceStyles)[number]['value'];

export interface AndroidAppearancePreferences {
  readonly schema: 1;
  readonly style: AndroidAppearanceStyle;
  /** 0 to 100: how translucent goldglass panels and lines are. */
  readonly transparency: number;
  /** 0 to 100: blur and grain of the goldglass backdrop. */
  readonly frostStrength: number;
  readonly reduceMotion: boolean;
}

export const defaultAndroidAppearance: AndroidAppearancePreferences = {
  schema: 1,
  style: 'goldglass',
  transparency: 50,
  frostStrength: 50,
  reduceMotion: false,
};

const isPercentage = (value: unknown): value is number => isSafeInteger(value, 0, 100);

/** Fields that are missing take their default; unknown ones are dropped. */
export function checkedAndroidAppearance(value: unknown): AndroidAppearancePreferences {
  if (!isRecord(value)) throw new Error('Invalid appearance record');
  // A record without a schema counts as schema 1; any other value is refused before the fields are
  // looked at.
  if (value.schema !== undefined && value.schema !== 1) throw new Error('Unsupported appearance record');
  // The defaults replace undefined only. A field that is null keeps its null and fails the check
  // below.
  const {
    style = defaultAndroidAppearance.style,
    transparency = defaultAndroidAppearance.transparency,
    frostStrength = defaultAndroidAppearance.frostStrength,
    reduceMotion = defaultAndroidAppearance.reduceMotion,
  } = value;
  const known = androidAppearanceStyles.find((option) => option.value === style);
  if (
    !known ||
    !isPercentage(transparency) ||
    !isPercentage(frostStrength) ||
    typeof reduceMotion !== 'boolean'
  )
    throw new Error('Invalid appearance record');
  return { schema: 1, style: known.value, transparency, frostStrength, reduceMotion };
}

export function readAndroidAppearance(stored: string | null | undefined): AndroidAppearancePreferences {
  // Null or undefined means that nothing was stored. An empty text doesn't count as that:
  // JSON.parse throws on it.
  return stored == null ? defaultAndroidAppearance : checkedAndroidAppearance(JSON.parse(stored));
}
