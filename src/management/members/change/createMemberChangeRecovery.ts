import { isSameJsonText, recordOf } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { isAccessRefusal } from '../../../core/request/apiError';
import type { CommunityMember } from '../communityMember';
import {
  type MemberChangeReceipt,
  parseMemberChangeRecovery,
  verifyMemberChangeState,
} from './memberChangeContracts';
import {
  canonicalMemberPatch,
  createMemberChangeJournal,
  type JournalOptions,
  type MemberChangeIntent,
  type MemberChangeJournal,
  unverifiedChange,
} from './memberChangeJournal';
import { digest, type MemberChangePatch } from './memberChangePatch';

export interface MemberChangePorts {
  uuid: () => string;
  sha256: (text: string) => Promise<string>;
  stateEnabled: boolean;
  queryEnabled: boolean;
  submitEnabled: boolean;
}

export interface MemberState {
  member: CommunityMember;
  state: 'ready' | 'pending' | 'saved' | 'recovered';
  memberVersion?: string;
  /** False after any result too: the next change needs the new version. */
  mutationAvailable?: boolean;
  history?: MemberChangeReceipt[];
  receipt?: MemberChangeReceipt;
  currentMemberMissing?: boolean;
  currentMatchesAppliedVersion?: boolean;
}

interface RecoveryOptions extends JournalOptions {
  ports: MemberChangePorts;
  authorize: () => Promise<unknown>;
  legacyPending: () => Promise<boolean>;
  /** A GET without a body, a POST with one. */
  call: (path: string, body?: object) => Promise<unknown>;
}

type History = MemberChangeJournal['history'];

const receiptsIn = (history: History) => history.map(({ receipt }) => receipt);

const pending = (intent: MemberChangeIntent, history: History): MemberState => ({
  member: intent.baseline,
  state: 'pending',
  mutationAvailable: false,
  history: receiptsIn(history),
});

/** Changes one member on the version that was seen. A change is sent once, and only its receipt settles it. */
export function createMemberChangeRecovery(options: RecoveryOptions) {
  const { actorId, communityId, memberUserId, ports, current, authorize, legacyPending, call } = options;
  const journal = createMemberChangeJournal(options);
  const path = `/communities/${communityId}/members/${memberUserId}`;
  const mutationAvailable = ports.stateEnabled && ports.queryEnabled && ports.submitEnabled;

  async function readState() {
    await authorize();
    const { member, version } = verifyMemberChangeState(
      await call(`${path}/change-state`),
      actorId,
      communityId,
      memberUserId,
    );
    return { member: journal.readMember(member), memberVersion: version };
  }

  async function settle(
    intent: MemberChangeIntent,
    history: History,
    state: 'saved' | 'recovered',
    ask: () => Promise<unknown>,
  ): Promise<MemberState> {
    try {
      const reply = await ask();
      await authorize();
      const receipt = parseMemberChangeRecovery(reply, actorId, communityId, {
        ...intent,
        targetId: memberUserId,
      });
      if (!receipt) return pending(intent, history);
      const { currentMember, currentVersion } = recordOf(reply);
      const member = currentMember === null ? null : journal.readMember(currentMember);
      const settled = await journal.write({ active: null, history: [...history, { intent, receipt }] });
      return {
        member: member ?? intent.baseline,
        state,
        mutationAvailable: false,
        receipt,
        history: receiptsIn(settled.history),
        currentMemberMissing: member === null,
        currentMatchesAppliedVersion: currentVersion === receipt.afterVersion,
      };
    } catch (failure) {
      current();
      if (isAccessRefusal(failure)) throw failure;
      return pending(intent, history);
    }
  }

  async function askForOriginal(intent: MemberChangeIntent, history: History): Promise<MemberState> {
    if (!ports.queryEnabled) return pending(intent, history);
    return settle(intent, history, 'recovered', async () => {
      await authorize();
      return call(`${path}/changes/${intent.requestKey}`);
    });
  }

  /** Null when the member has to be read from the whole list. */
  async function load(): Promise<MemberState | null> {
    if (await legacyPending()) return null;
    const { active, history } = await journal.read();
    if (active) return askForOriginal(active, history);
    if (!ports.stateEnabled) return null;
    return { ...(await readState()), state: 'ready', mutationAvailable, history: receiptsIn(history) };
  }

  async function save(
    shown: CommunityMember,
    change: MemberChangePatch,
    expectedVersion: string,
  ): Promise<MemberState> {
    if (await legacyPending()) throw unverifiedChange();
    const { active, history } = await journal.read();
    if (active) return askForOriginal(active, history);
    if (!mutationAvailable) throw new NonpaymentInputError('成员修改功能尚未开放，当前可查看成员资料');
    const patch = canonicalMemberPatch(change);
    const { member: baseline, memberVersion } = await readState();
    digest.require(expectedVersion, unverifiedChange);
    if (memberVersion !== expectedVersion || !isSameJsonText(options.readMember(shown), baseline)) {
      throw new NonpaymentInputError('成员资料已变化，请重新加载并确认修改');
    }

    const requestKey = ports.uuid();
    const fingerprint = await journal.fingerprintOf(expectedVersion, patch);
    const intent = { requestKey, expectedVersion, patch, fingerprint, baseline };
    await journal.write({ active: intent, history });
    await authorize();
    return settle(intent, history, 'saved', () =>
      call(`${path}/changes`, { idempotencyKey: requestKey, expectedVersion, patch }),
    );
  }

  return { load, save };
}
