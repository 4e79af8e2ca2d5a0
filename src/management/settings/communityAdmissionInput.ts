import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { typedYuan, yuanToFen } from '../../core/money';
import { type CommunitySettingsDraft, MAX_DAYS, MAX_FEE_MINOR } from './communitySettingsDraft';

export type Admission = Pick<CommunitySettingsDraft, 'joinFeeMinor' | 'membershipDays'>;

/** The price and the period as they are typed. */
export interface CommunityAdmissionInput {
  price: string;
  days: string;
  lifetime: boolean;
}

export const communityAdmissionInput = ({
  joinFeeMinor,
  membershipDays,
}: Admission): CommunityAdmissionInput => ({
  price: typedYuan(joinFeeMinor),
  days: String(membershipDays ?? ''),
  lifetime: membershipDays === null,
});

export function parseCommunityAdmissionInput({ price, days, lifetime }: CommunityAdmissionInput): Admission {
  const joinFeeMinor = yuanToFen(price.trim(), { digits: 7 });
  if (joinFeeMinor === null)
    throw new NonpaymentInputError('请填写有效的入群价格，最多保留两位小数，免费请填0');
  if (joinFeeMinor > MAX_FEE_MINOR) throw new NonpaymentInputError('入群价格不能超过1000000元');
  if (lifetime) return { joinFeeMinor, membershipDays: null };
  if (!/^[1-9]\d{0,3}$/.test(days.trim()) || Number(days) > MAX_DAYS) {
    throw new NonpaymentInputError('请填写1至3650的整数天数，或选择长期有效');
  }
  return { joinFeeMinor, membershipDays: Number(days) };
}
