import { isKeyOf, isRecord } from '../../core/json';

export const iosAppearanceKey = 'ztv_ios_appearance_v1';

export const appearanceLabels = { light: '浅色', dark: '暗色', goldglass: '魔色' } as const;

export type IOSAppearanceStyle = keyof typeof appearanceLabels;

export interface IOSAppearancePreferences {
  readonly version: 1;
  readonly style: IOSAppearanceStyle;
  /** 0 to 100. */
  readonly transparency: number;
  /** 0 to 100. */
  readonly frost: number;
  readonly reduceMotion: boolean;
}

export const defaultIOSAppearance: IOSAppearancePreferences = {
  version: 1,
  style: 'goldglass',
  transparency: 50,
  frost: 50,
  reduceMotion: false,
};

export function appearancePercent(value: number): number {
  return Number.isFinite(value) ? Math.round(Math.min(100, Math.max(0, value))) : 50;
}

const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);

/** A record that lacks a field is refused whole; unknown fields are dropped. */
export function parseAppearancePreferences(stored: string | null | undefined): IOSAppearancePreferences {
  if (stored == null) return { ...defaultIOSAppearance };
  const record: unknown = JSON.parse(stored);
  if (
    !isRecord(record) ||
    record.version !== 1 ||
    !isKeyOf(appearanceLabels, record.style) ||
    !isFiniteNumber(record.transparency) ||
    !isFiniteNumber(record.frost) ||
    typeof record.reduceMotion !== 'boolean'
  ) {
    throw new Error('Invalid appearance');
  }
  return {
    version: 1,
    style: record.style,
    transparency: appearancePercent(record.transparency),
    frost: appearancePercent(record.frost),
    reduceMotion: record.reduceMotion,
  };
}
