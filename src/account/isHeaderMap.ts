import { isRecord } from '../core/json';

/** The headers that an upload's grant prescribes. */
export const isHeaderMap = (value: unknown): value is Record<string, string> =>
  isRecord(value) && Object.values(value).every((text) => typeof text === 'string');
