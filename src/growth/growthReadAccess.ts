import { isUuidText } from '../core/ids';
import { isKeyOf } from '../core/json';
import { UserInputError } from '../core/messages/inputErrors';
import { grantedAccess, holdsActively, type Right } from '../core/session/requireRight';

/** The right to read is missing or has changed, as against a reply that is wrong. */
export class GrowthAccessError extends UserInputError {}

export const androidPersonalContributionReadEnabled: boolean = true;

const hasVersion: Right = ({ contextVersion }) => contextVersion !== null;
const isActiveMember: Right = (access) => hasVersion(access) && access.isHere && access.isActive;

export const GROWTH_RIGHTS = {
  account: hasVersion,
  community: isActiveMember,
  owner: (access) => isActiveMember(access) && access.role === 'owner',
  growth: holdsActively('growth.manage'),
  export: holdsActively('data.export'),
} satisfies Record<string, Right>;

export type GrowthReadLevel = keyof typeof GROWTH_RIGHTS;

/** Whether an access context, the shell's or a fresh one, lets this account read at a level. */
export function growthReadAccess(
  access: unknown,
  accountId: string,
  communityId: string | null | undefined,
  level: GrowthReadLevel,
): boolean {
  if (!accountId || !isUuidText(communityId) || !isKeyOf(GROWTH_RIGHTS, level)) return false;
  return grantedAccess(access, { accountId, communityId }, GROWTH_RIGHTS[level]) !== null;
}
