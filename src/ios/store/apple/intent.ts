/*
 * Decides which server replies count as a believable state of a checkout. A value passes the field
 * shapes first, then isConsistent, which tests the fields against each other, and then the
 * comparison with what the caller expects. assertApplePurchaseV2Transition builds on that reader
 * to compare two readings of the same checkout, and the resolution reader uses it for lookup
 * replies. Each failure is thrown as the unconfirmed error, so a doubtful reply never passes for
 * an answer.
 */
import { isDateTime } from '../../../core/dateTime';
import { isRequestKey } from '../../../core/ids';
import { holdsFields, isSameJsonText } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import { isSameUuid, isStoreUuid } from '../storeValues';
import { environmentList, plainText, quote, STORE_ENVIRONMENTS, type ApplePurchaseV2Quote } from './catalog';
import { type ApplePurchaseV2Context, echoOf, ensure, unconfirmed } from './checkoutContext';

const NAMESPACES = { production: 'diamond_purchase', sandbox: 'account_sandbox' } as const;

const receiptIds = { originalId: is.string, transactionId: is.string };
/**
 * Sandbox credit has field names of its own, so a test amount can't be read as a production one.
 */
const receipt = is.either(
  is.record({
    kind: is.equal('production_credit'),
    ...receiptIds,
    diamondAmount: is.integer(),
    postedAt: isDateTime,
  }),
  is.record({
    kind: is.equal('sandbox_credit'),
    ...receiptIds,
    testDiamondAmount: is.integer(),
    productionTransactionsEnabled: is.equal(false),
    creditedAt: isDateTime,
  }),
);

const intentOf = (context: ApplePurchaseV2Context) =>
  is.record({
    ...echoOf(context),
    id: isStoreUuid,
    appAccountToken: isStoreUuid,
    idempotencyKey: isRequestKey,
    createdAt: isDateTime,
    quote,
    allowedStoreEnvironments: environmentList,
    bindingState: is.oneOf(['unbound', 'bound']),
    status: is.oneOf(['pending', 'posted', 'reversed']),
    storeEnvironment: is.nullable(is.oneOf(STORE_ENVIRONMENTS)),
    namespace: is.nullable(is.oneOf([NAMESPACES.production, NAMESPACES.sandbox])),
    transactionId: is.nullable(plainText(128)),
    creditReceipt: is.nullable(receipt),
    finishAllowed: is.boolean,
  });

/** The server's record of one checkout. It's bound once a transaction of the store has paid for it. */
export type ApplePurchaseV2Intent = Checked<typeof intentOf>;
export type ApplePurchaseV2Resolution = ReturnType<typeof readApplePurchaseV2Resolution>;

/**
 * A field left out is not compared: the reader fills in the intent's own value, which then equals
 * itself.
 */
export interface ExpectedIntent {
  id?: string;
  idempotencyKey?: string;
  packId?: string;
  quote?: ApplePurchaseV2Quote;
}

function isConsistent(intent: ApplePurchaseV2Intent): boolean {
  const { id, status, storeEnvironment: environment, namespace, transactionId, creditReceipt } = intent;
  // The account token given to the store is the intent's id, which is how a transaction leads back
  // to its checkout. finishAllowed must be true for posted and false for both other states.
  if (!isSameUuid(id, intent.appAccountToken) || intent.finishAllowed !== (status === 'posted')) return false;
  if (intent.bindingState === 'unbound') {
    // Nothing of the store may show before the binding: an unbound intent with so much as a
    // transaction id is refused.
    return status === 'pending' && !environment && !namespace && !transactionId && !creditReceipt;
  }
  if (!environment || !intent.allowedStoreEnvironments.includes(environment)) return false;
  if (namespace !== NAMESPACES[environment] || !transactionId) return false;
  // A bound intent may lack a receipt while pending or when reversed, but posted needs one.
  if (!creditReceipt) return status !== 'posted';
  const amount = environment === 'production' ? 'diamondAmount' : 'testDiamondAmount';
  // The receipt must credit what was quoted. For a quote of 500 diamonds, production needs
  // diamondAmount 500 and sandbox testDiamondAmount 500, both with this intent's id and
  // transaction.
  const own = { originalId: id, transactionId, [amount]: intent.quote.diamondAmount };
  return status !== 'pending' && holdsFields(creditReceipt, own);
}

export function readApplePurchaseV2Intent(
  value: unknown,
  context: ApplePurchaseV2Context,
  expected: ExpectedIntent = {},
): ApplePurchaseV2Intent {
  const intent = intentOf(context).where(isConsistent).require(value, unconfirmed);
  const { id = intent.id, idempotencyKey = intent.idempotencyKey, packId = intent.quote.packId } = expected;
  ensure(
    isSameUuid(id, intent.id) && idempotencyKey === intent.idempotencyKey && packId === intent.quote.packId,
  );
  // The quote is fixed with the checkout: each field of the newly read one must equal the expected
  // one.
  ensure(!expected.quote || holdsFields(expected.quote, intent.quote));
  return intent;
}

/** A newer reading may only have moved on: from unbound to bound, from pending to posted to reversed. */
export function assertApplePurchaseV2Transition(
  previous: ApplePurchaseV2Intent,
  next: ApplePurchaseV2Intent,
): void {
  // The earlier intent serves twice: as the context, since it carries the same owner fields, and
  // as the expectation for id, key and quote.
  readApplePurchaseV2Intent(next, previous, previous);
  const { createdAt, bindingState, storeEnvironment, namespace, transactionId } = previous;
  // While the earlier reading is unbound this is false and spreads to nothing, leaving the binding
  // free to appear. Once bound, environment, namespace and transaction must stay the same.
  const binding = bindingState === 'bound' && { bindingState, storeEnvironment, namespace, transactionId };
  // The position is the rank. Pending to reversed is 2 >= 0 and passes, an unchanged status passes
  // too, and reversed to posted is 1 >= 2 and throws.
  const order = ['pending', 'posted', 'reversed'];
  ensure(
    holdsFields(next, { createdAt, ...binding }) &&
      isSameJsonText(next.allowedStoreEnvironments, previous.allowedStoreEnvironments) &&
      order.indexOf(next.status) >= order.indexOf(previous.status),
  );
}

/** A lookup never allows another checkout, and a miss doesn't prove that nothing was charged. */
export function readApplePurchaseV2Resolution(
  value: unknown,
  context: ApplePurchaseV2Context,
  expected: ExpectedIntent = {},
) {
  // A reply that allows a new intent matches neither form below and is thrown out as unconfirmed.
  const common = { ...echoOf(context), mayStartNewIntent: is.equal(false) };
  const intent = is.readBy((found) => readApplePurchaseV2Intent(found, context, expected));
  return is
    .either(
      is.record({ ...common, outcome: is.equal('found'), intent }),
      is.record({
        ...common,
        outcome: is.equal('not_found'),
        intent: is.equal(null),
        provesNotApplied: is.equal(false),
      }),
    )
    .require(value, unconfirmed);
}
