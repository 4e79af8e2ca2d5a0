import { androidProductionBusinessEnabled } from '../../core/release/flags';

/** Diamonds are offered for courses, and earlier purchases and refunds can be looked up. */
export const androidCourseDiamondContractEnabled: boolean = androidProductionBusinessEnabled;

/** Diamonds may be debited, and refunds asked for. */
export const androidCourseDiamondDebitEnabled: boolean = androidProductionBusinessEnabled;
