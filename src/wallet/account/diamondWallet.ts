import { isSafeInteger, recordOf } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';

/** A member's diamonds. */
export interface DiamondWallet {
  userId: string;
  /** Below zero when more was taken back than was left. */
  availableDiamonds: number;
  cumulativePurchased: number;
  cumulativeTipped: number;
  accountRestricted: boolean;
}

export function readDiamondAccountBalance(reply: unknown, accountId: string): DiamondWallet {
  const { userId, availableDiamonds, cumulativePurchased, cumulativeTipped, accountRestricted } =
    recordOf(reply);
  if (
    userId !== accountId ||
    !isSafeInteger(availableDiamonds) ||
    !isSafeInteger(cumulativePurchased, 0) ||
    !isSafeInteger(cumulativeTipped, 0) ||
    typeof accountRestricted !== 'boolean'
  ) {
    throw new UserInputError('余额信息暂不完整，请重新加载');
  }
  return { userId: accountId, availableDiamonds, cumulativePurchased, cumulativeTipped, accountRestricted };
}
export { readDiamondAccountBalance as validateAndroidDiamondWallet };
