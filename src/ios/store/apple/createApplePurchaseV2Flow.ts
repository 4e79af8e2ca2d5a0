/*
 * Joins the shared core, the settlement of store transactions and the start of a purchase into the
 * flow that callers use. refresh and recover both read the journal first, then the policy, and ask
 * the server about the recorded checkout if the policy permits it. refresh goes on to the catalog
 * and prices, while recover passes the store's transactions to handleNative. They run inside
 * flow.operate, which turns a failure into a message, whereas readReviewStatus lets its errors
 * reach the caller.
 */
import { type Check, isSameUuid, passes } from '../storeValues';
import { type ApplePurchasePolicyV2, type ApplePurchaseV2Pack, canReconcileApplePurchaseV2 } from './catalog';
import { applePurchaseV2Path, ensure } from './checkoutContext';
import type { ApplePurchaseV2Record } from './checkoutJournal';
import { type ApplePurchaseV2Ports, createFlowCore, REVERSED, UNCONFIRMED } from './flowCore';
import { readApplePurchaseV2Resolution } from './intent';
import {
  appleReviewResourceIds,
  AppleReviewStatusError,
  appleReviewStatusPath,
  readAppleReviewStatus,
} from './reviewStatus';
import { createSettlement, nativeIdentity } from './settlement';
import { startCheckout } from './startCheckout';

const LOOKING = '正在查询原交易…';

export type ApplePurchaseV2Flow = ReturnType<typeof createApplePurchaseV2Flow>;

/** The App Store's checkout of diamonds, for one account. */
export function createApplePurchaseV2Flow(ports: ApplePurchaseV2Ports) {
  const flow = createFlowCore(ports);
  const { context, journal, publish, getSnapshot, subscribe, activate, dispose } = flow;
  const handleNative = createSettlement(flow);
  let starting = false;

  /** The record's intent as the server has it now; none when there is nothing to go on with. */
  async function lookUp({ intent: known, idempotencyKey, packId }: ApplePurchaseV2Record, check: Check) {
    // With an intent the server is asked by its id. Before one is known, the idempotency key saved
    // ahead of the request is all there is to ask by.
    const path = applePurchaseV2Path(context, known ? 'original' : 'recover', known?.id ?? idempotencyKey);
    // A known intent adds its id and quote to what the reply must match. When it's null the spread
    // adds nothing, and only key and pack are compared.
    const expected = { ...known, idempotencyKey, packId };
    const { intent } = readApplePurchaseV2Resolution(await flow.get(path, check), context, expected);
    if (!intent) publish({ message: UNCONFIRMED });
    // The answer is taken from the journal and not from the reply, because a settlement may have
    // moved the record further or removed it meanwhile.
    const newest = intent && (await flow.keep(journal.update(intent, check), check))?.intent;
    if (newest?.status !== 'reversed') return newest;
    publish(REVERSED);
    return null;
  }

  async function loadCatalog(check: Check, assertPolicy: Check): Promise<void> {
    let assertNewest = flow.underPolicy(check);
    try {
      const { policy, packs } = await flow.readCatalog(check);
      assertPolicy();
      // A new generation makes price loads begun under an older policy fail their check, so they
      // can't publish prices over these packs.
      assertNewest = flow.underNewPolicy(check);
      publish({ policy, packs, prices: new Map() });
      if (flow.connected() && packs.length) await flow.loadPrices(packs, assertNewest);
    } catch {
      // The failure ends here: packs and prices are emptied only if no newer policy has been asked
      // for since, so a late failure doesn't wipe a newer catalog.
      if (passes(assertNewest)) publish({ packs: [], prices: new Map() });
    }
  }

  async function refresh(check: Check): Promise<void> {
    const record = await flow.keep(journal.read(), check);
    const { policy, assertCurrent } = await flow.readPolicy(check);
    if (record && canReconcileApplePurchaseV2(policy, record.intent)) await lookUp(record, check);
    await loadCatalog(check, assertCurrent);
  }

  async function recover(check: Check): Promise<void> {
    publish({ message: LOOKING });
    const record = await flow.keep(journal.read(), check);
    ensure(canReconcileApplePurchaseV2((await flow.readPolicy(check)).policy, record?.intent));
    const intent = record && (await lookUp(record, check));
    // The server has to vouch for a recorded checkout before any store transaction is handled for
    // it.
    if (record && !intent) return;
    ensure(flow.connected());

    const transactions = await flow.availablePurchases();
    check();
    let handled = false;
    for (const transaction of transactions) {
      const identity = nativeIdentity(transaction);
      // With a recorded intent, only transactions whose original id is that intent's id are
      // handled. Without a record, each one with a native identity is.
      if (!identity || (intent && !isSameUuid(identity.originalId, intent.id))) continue;
      if ((await handleNative(transaction)).handled) handled = true;
      check();
    }
    // If a transaction was handled but the message is still the searching one, this throws and
    // operate puts the unconfirmed sentence in its place.
    if (handled) return ensure(getSnapshot().message !== LOOKING);
    const missing = '暂未查询到这笔交易的 Apple 记录，原请求已保留，请稍后查询，勿重复付款。';
    publish({ message: record ? missing : '未查询到可恢复的原交易。' });
  }

  const operation = (steps: (check: Check) => Promise<void>) => async () => {
    const check = flow.capture();
    await flow.operate(check, () => steps(check));
  };

  return {
    getSnapshot,
    subscribe,
    activate,
    dispose,
    handleNative,
    noteNativeError: () => publish({ message: UNCONFIRMED }),
    refresh: operation(refresh),
    recover: operation(recover),

    async start(pack: ApplePurchaseV2Pack, callerCheck?: Check): Promise<void> {
      const ownCheck = flow.capture();
      const check = () => {
        ownCheck();
        callerCheck?.();
      };
      // Separate from busy, which a refresh raises too. A second tap during a start returns
      // without effect, and since operate doesn't rethrow a failed step, the flag is lowered after
      // failures as well.
      if (starting) return;
      starting = true;
      await flow.operate(check, () => startCheckout(flow, pack, check));
      starting = false;
    },

    async readReviewStatus(resourceId: string, callerCheck: Check) {
      const ownCheck = flow.capture();
      const assertPolicy = flow.underPolicy(callerCheck);
      const { policy } = getSnapshot();
      const check = () => {
        ownCheck();
        callerCheck();
        // The reading gives way to any running operation and to any change of policy, by
        // generation or by object.
        const isDisturbed = flow.isBusy() || !passes(assertPolicy) || getSnapshot().policy !== policy;
        if (isDisturbed) throw new AppleReviewStatusError();
      };
      const requireListed = (listing: ApplePurchasePolicyV2 | null) => {
        if (!appleReviewResourceIds(listing).includes(resourceId)) throw new AppleReviewStatusError();
      };
      check();
      requireListed(policy);
      // The resource must be listed in the shown policy and again in a fresh one. fetchPolicy
      // neither publishes nor raises the generation, so this reading doesn't disturb itself.
      requireListed(await flow.fetchPolicy(check));
      const reply = await flow.get(appleReviewStatusPath(context, resourceId), check);
      return readAppleReviewStatus(reply, context, resourceId);
    },
  };
}
