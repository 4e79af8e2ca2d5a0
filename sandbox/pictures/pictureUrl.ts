import { PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { chance } from '../world/chance';

/** The address of a drawn picture; another name gives another picture of the same kind. */
export function pictureUrl(kind: string, name: string): string {
  return `${PRODUCTION_WEB_ORIGIN}/sandbox/pictures/${kind}/${Math.floor(chance(name) * 1e9)}`;
}
