import { areDistinct } from '../../../core/areDistinct';
import { isLowerCaseUuid, isUuidText, isUuidV4, nativeEntityId } from '../../../core/ids';
import { createTypedRecord } from '../../../core/journal/journalRecord';
import { isSameJsonText, recordOf } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { publishApiOrigin } from '../../../core/session/publishStorage';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { is } from '../../../core/shape';
import type { CommunityMember } from '../communityMember';
import { type MemberChangeReceipt, receiptOf } from './memberChangeContracts';
import {
  digest,
  memberChangeCanonical as canonicalText,
  type MemberChangePatch,
  normalizeMemberChangePatch,
} from './memberChangePatch';

export const unverifiedChange = () =>
  new NonpaymentInputError('成员操作记录尚未核实，请保留记录，不要重复提交');

export function canonicalMemberPatch(patch: unknown): MemberChangePatch {
  try {
    return normalizeMemberChangePatch(patch);
  } catch {
    throw unverifiedChange();
  }
}

export const memberChangeCanonical = (
  communityId: string,
  memberUserId: string,
  expectedVersion: string,
  patch: unknown,
): string =>
  canonicalText(
    nativeEntityId(communityId),
    nativeEntityId(memberUserId),
    digest.require(expectedVersion, unverifiedChange),
    canonicalMemberPatch(patch),
  );

export interface MemberChangeIntent {
  requestKey: string;
  expectedVersion: string;
  patch: MemberChangePatch;
  fingerprint: string;
  /** The member as the server had it just before the change. */
  baseline: CommunityMember;
}

export interface MemberChangeJournal {
  /** The change whose outcome isn't proved yet. */
  active: MemberChangeIntent | null;
  history: { intent: MemberChangeIntent; receipt: MemberChangeReceipt }[];
}

export interface JournalOptions {
  actorId: string;
  communityId: string;
  memberUserId: string;
  apiUrl: string;
  ports: { sha256: (text: string) => Promise<string> };
  storage: TextStorage;
  /** Throws once the account or the screen is another. */
  current: () => void;
  readMember: (raw: unknown) => CommunityMember;
}

function storedPatch(stored: unknown): MemberChangePatch {
  const patch = canonicalMemberPatch(stored);
  if (!isSameJsonText(patch, stored)) throw unverifiedChange();
  return patch;
}

const intentsIn = ({ active, history }: MemberChangeJournal) => [
  ...history.map(({ intent }) => intent),
  ...(active ? [active] : []),
];

const hasNothingTwice = (journal: MemberChangeJournal) =>
  areDistinct(intentsIn(journal).map(({ requestKey }) => requestKey)) &&
  areDistinct(journal.history.map(({ receipt }) => receipt.id)) &&
  areDistinct(journal.history.map(({ receipt }) => receipt.auditId));

/** The changes of one member by one actor. It's never removed, and what is written is checked like what is read. */
export function createMemberChangeJournal(options: JournalOptions) {
  const { apiUrl, ports, storage, current } = options;
  const apiOrigin = publishApiOrigin(apiUrl);
  if (!apiOrigin.startsWith('https://')) throw unverifiedChange();
  const actorId = nativeEntityId(options.actorId);
  const communityId = nativeEntityId(options.communityId);
  const memberUserId = nativeEntityId(options.memberUserId);
  const identity = { version: 1, actorId, apiUrl, apiOrigin, communityId, memberUserId };

  const thisMember = is
    .readBy(options.readMember)
    .where((one) => one.userId === memberUserId && one.communityId === communityId);
  const intentShape = is.record({
    requestKey: is.either(isLowerCaseUuid).where(isUuidV4),
    expectedVersion: digest,
    patch: is.readBy(storedPatch),
    fingerprint: digest,
    baseline: thisMember,
  });
  const provenChange = is.readBy((entry) => {
    const intent = intentShape.require(recordOf(entry).intent, unverifiedChange);
    const receipt = receiptOf(actorId, communityId, { ...intent, targetId: memberUserId })
      .where(({ id, auditId }) => isUuidText(id) && isUuidText(auditId))
      .require(recordOf(entry).receipt, unverifiedChange);
    return { intent, receipt };
  });
  const record = createTypedRecord({
    storage,
    key: `member-change.v1.${encodeURIComponent(apiUrl)}.${actorId}.${communityId}.${memberUserId}`,
    shape: is
      .record({
        version: is.equal(identity.version),
        actorId: is.equal(actorId),
        apiUrl: is.equal(apiUrl),
        apiOrigin: is.equal(apiOrigin),
        communityId: is.equal(communityId),
        memberUserId: is.equal(memberUserId),
        active: is.nullable(intentShape),
        history: is.list(provenChange),
      })
      .where(hasNothingTwice),
    check: current,
    damaged: (cause) => (cause instanceof NonpaymentInputError ? cause : unverifiedChange()),
    unsaved: unverifiedChange,
  });

  async function fingerprintOf(expectedVersion: string, patch: MemberChangePatch): Promise<string> {
    const fingerprint = await ports.sha256(
      memberChangeCanonical(communityId, memberUserId, expectedVersion, patch),
    );
    current();
    return digest.require(fingerprint, unverifiedChange);
  }

  return {
    fingerprintOf,
    readMember: (raw: unknown) => thisMember.require(raw, unverifiedChange),
    async read(): Promise<MemberChangeJournal> {
      const journal = (await record.read()) ?? { active: null, history: [] };
      for (const { expectedVersion, patch, fingerprint } of intentsIn(journal)) {
        if (fingerprint !== (await fingerprintOf(expectedVersion, patch))) throw unverifiedChange();
      }
      return journal;
    },
    write: ({ active, history }: MemberChangeJournal): Promise<MemberChangeJournal> =>
      record.write({ ...identity, active, history }),
  };
}
