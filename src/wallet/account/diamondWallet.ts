/*
 * Checks a wallet reply against a shape built for one account, so another member's balance is
 * refused just like a malformed one.
 */
import { UserInputError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';

/**
 * Made per account because the expected userId is part of the shape itself.
 */
const walletOf = (accountId: string) =>
  is.record({
    userId: is.equal(accountId),
    /** Below zero when more was taken back than was left. */
    availableDiamonds: is.integer(),
    cumulativePurchased: is.integer(0),
    cumulativeTipped: is.integer(0),
    accountRestricted: is.boolean,
  });

/** A member's diamonds. */
export type DiamondWallet = Checked<typeof walletOf>;

export const readDiamondAccountBalance = (reply: unknown, accountId: string): DiamondWallet =>
  walletOf(accountId).require(reply, () => new UserInputError('余额信息暂不完整，请重新加载'));

export { readDiamondAccountBalance as validateAndroidDiamondWallet };
