import { oneAtATime } from '../../core/journal/exclusive';
import type { NativeCommerceClient } from '../../wallet/nativeCommerce/createAndroidNativeCommerceClient';
import {
  type NativeCommerceProduct,
  nativeCommerceProduct,
  nativeCommerceQuote,
} from '../../wallet/nativeCommerce/nativeCommerceQuote';
import {
  type NativeOrderJournal,
  peekNativeCommerceJournal,
} from '../../wallet/nativeCommerce/nativeOrderJournal';
import type { NativePaymentReview } from '../../wallet/nativeCommerce/payment/nativePaymentState';
import type { CourseDiamondOriginal } from './diamond/courseDiamondOriginal';
import {
  type CourseDiamondClient,
  type CourseDiamondConfiguration,
  createCourseDiamondPurchase,
} from './diamond/createCourseDiamondPurchase';

/** Every refusal of the coordinator. */
export class CoursePurchaseBlocked extends Error {
  constructor() {
    super('请先核对原课程订单，不要重复购买。');
  }
}

/** What the phone holds of earlier purchases of one course. */
export interface CoursePurchaseInspection {
  state:
    | 'none'
    | 'cash-original-to-reconcile'
    | 'diamond-original-to-reconcile'
    | 'both-records'
    | 'indeterminate';
  cash: NativeOrderJournal | null;
  /** A closed record counts as none. */
  diamond: CourseDiamondOriginal | null;
}

export type CoursePurchaseCoordinator = ReturnType<typeof createCoursePurchaseCoordinator>;

export const indeterminate = (): CoursePurchaseInspection => ({
  state: 'indeterminate',
  cash: null,
  diamond: null,
});

type Admission = (held: CoursePurchaseInspection) => boolean;

const mayBegin: Admission = ({ state }) => state === 'none';
const mayContinueCash: Admission = ({ state }) => state === 'cash-original-to-reconcile';
const mayRecoverCash: Admission = ({ state, cash, diamond }) =>
  state === 'none' || (cash !== null && (state !== 'indeterminate' || diamond === null));
const mayRecoverDiamonds: Admission = ({ state, diamond }) =>
  state === 'none' || (diamond !== null && state !== 'indeterminate');

const fingerprintOf = ({ idempotencyKey, quote }: NativeOrderJournal) =>
  JSON.stringify([idempotencyKey, quote]);

const copyOf = (review: NativePaymentReview): NativePaymentReview => ({
  ...review,
  collection: { ...review.collection },
  ...(review.payee && { payee: { ...review.payee } }),
});

/**
 * The journals of cash and of diamonds each prevent paying twice in their own way. This prevents paying once in
 * each: it admits a step of either client only when both journals allow it, and one step at a time.
 */
export function createCoursePurchaseCoordinator(given: CourseDiamondConfiguration) {
  const options = { ...given };
  const { accountId, courseId, communityId, storage } = options;
  const product = { productType: 'course', productId: courseId, communityId } as const;
  const { restore: restoreDiamonds } = createCourseDiamondPurchase(options);
  const readCash = () => peekNativeCommerceJournal(options, product);
  // The lock names no server, because the record of a cash order doesn't either.
  const lock = { storage, space: 'course-original', key: JSON.stringify([accountId, courseId]) };
  const blocked = () => new CoursePurchaseBlocked();
  /** The cash record that this very coordinator has begun, or whose order it has found. */
  let reconciled: string | null = null;

  function check(): void {
    if (!options.token || !options.isCurrent()) throw blocked();
  }

  const locked = oneAtATime(lock, check, blocked);

  async function observe(): Promise<CoursePurchaseInspection> {
    let isCertain = true;
    const unread = () => {
      isCertain = false;
      return null;
    };
    const cash = await readCash().catch(unread);
    const diamond = await restoreDiamonds().then(
      ({ original }) => (original?.closed ? null : original),
      unread,
    );
    check();
    return { state: isCertain ? stateOf(cash, diamond) : 'indeterminate', cash, diamond };
  }

  function stateOf(cash: NativeOrderJournal | null, diamond: CourseDiamondOriginal | null) {
    if (!cash) return diamond ? 'diamond-original-to-reconcile' : 'none';
    if (diamond) return 'both-records';
    return fingerprintOf(cash) === reconciled ? 'cash-original-to-reconcile' : 'indeterminate';
  }

  /** With `reconciles`, the step's result says whether the cash record is this coordinator's own from now on. */
  function run<T>(
    admits: Admission,
    step: () => Promise<T>,
    reconciles?: (result: T) => boolean,
  ): Promise<T> {
    return locked(async () => {
      if (!admits(await observe())) throw blocked();
      const result = await step();
      check();
      if (reconciles) {
        const cash = await readCash();
        if (cash && reconciles(result)) reconciled = fingerprintOf(cash);
      }
      return result;
    });
  }

  function ofThisCourse<Asked extends NativeCommerceProduct>(asked: Asked): Asked {
    const isOwn =
      asked.productType === 'course' && asked.productId === courseId && asked.communityId === communityId;
    if (!isOwn) throw blocked();
    return asked;
  }

  async function runCash<T>(
    asked: NativeCommerceProduct,
    admits: Admission,
    step: (own: NativeCommerceProduct) => Promise<T>,
    reconciles?: (result: T) => boolean,
  ): Promise<T> {
    const own = ofThisCourse(nativeCommerceProduct(asked));
    return run(admits, () => step(own), reconciles);
  }

  return {
    storage,

    /** Never fails. While a step runs, nothing can be said. */
    inspect: (): Promise<CoursePurchaseInspection> => locked(observe).catch(indeterminate),

    diamond: (client: CourseDiamondClient): CourseDiamondClient => ({
      ...client,
      restore: () => locked(client.restore),
      quote: () => run(mayBegin, client.quote),
      purchase: (quoteId) => run(mayBegin, () => client.purchase(quoteId)),
      recover: () => run(mayRecoverDiamonds, client.recover),
      resolveOriginal: (expected, confirmed) =>
        run(mayRecoverDiamonds, () => client.resolveOriginal(expected, confirmed)),
    }),

    cash: (client: NativeCommerceClient): NativeCommerceClient => ({
      ...client,
      capability: (asked, signal) => runCash(asked, mayBegin, (own) => client.capability(own, signal)),
      async begin(asked) {
        const quote = ofThisCourse(nativeCommerceQuote(asked));
        return run(
          mayBegin,
          () => client.begin(quote),
          () => true,
        );
      },
      recover: (asked) => runCash(asked, mayRecoverCash, client.recover, ({ order }) => order !== null),
      queryPayment: (asked) =>
        runCash(asked, mayRecoverCash, client.queryPayment, ({ order }) => order !== null),
      preparePayment: (asked) => runCash(asked, mayContinueCash, client.preparePayment),
      async confirmPayment(asked, review, isInteractionCurrent) {
        const confirmed = copyOf(review);
        return runCash(asked, mayContinueCash, (own) =>
          client.confirmPayment(own, confirmed, isInteractionCurrent),
        );
      },
      closePayment: (asked) => runCash(asked, mayContinueCash, client.closePayment),
    }),
  };
}
