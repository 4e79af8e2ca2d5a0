import { isSafeInteger } from '../../core/json';

export type MerchantDeliveryIntent = 'online_virtual' | 'offline_real_world';

/** How the author of something paid says it will be delivered. The platform makes the final decision. */
export interface DeliveryDeclaration {
  /** For an activity, the highest price of its tickets. */
  priceMinor: number;
  subjectType: 'activity' | 'course' | 'community';
  merchantDeliveryIntent: MerchantDeliveryIntent | null;
  /** Whether buying unlocks courses, content or membership inside the app. */
  grantsInAppDigitalAccess: boolean;
  location?: string | null;
  startsAt?: string | null;
  endsAt?: string | null;
}

const OBJECTIONS = {
  IOS_DELIVERY_INTENT_REQUIRED: '发布收费内容前，请选择线上虚拟交付或线下现实交付。',
  IOS_DELIVERY_INTENT_CONFLICT:
    '当前商品会解锁 App 内课程、内容或会员权益，不能仅通过选择线下改用外部支付。请改为真实线下活动，或保留线上虚拟交付。',
  IOS_DELIVERY_EVIDENCE_REQUIRED: '线下现实交付需要真实地点以及有效的开始、结束时间。',
} as const;

type Objection = keyof typeof OBJECTIONS;

export interface DeliveryAssessment {
  /** Whether the content needs a declaration at all. */
  required: boolean;
  valid: boolean;
  code: Objection | null;
  message: string;
}

const ONLINE_VENUE = /线上|微信 ?群|腾讯会议|视频号|直播间|网盘|远程|online|zoom|teams/i;
const MIN_PLACE_LENGTH = 4;

export function assessAndroidMerchantDeliveryDeclaration(
  declaration: DeliveryDeclaration,
): DeliveryAssessment {
  if (!isSafeInteger(declaration.priceMinor, 0)) throw new Error('IOS_DELIVERY_INTENT_INVALID');
  if (declaration.priceMinor === 0) {
    return { required: false, valid: true, code: null, message: '免费内容不进入收费交付分类。' };
  }
  const code = objectionTo(declaration);
  const message = code
    ? OBJECTIONS[code]
    : '该选择仅作为履约声明；最终交付分类和支付方式由平台依据商品事实与审核证据决定。';
  return { required: true, valid: !code, code, message };
}

/** The field to spread into a body; null for free content. A refusal's message is the assessment's code. */
export function buildAndroidMerchantDeliveryDeclaration(
  declaration: DeliveryDeclaration,
): { merchantDeliveryIntent: MerchantDeliveryIntent } | null {
  const { required, code } = assessAndroidMerchantDeliveryDeclaration(declaration);
  if (code) throw new Error(code);
  const { merchantDeliveryIntent } = declaration;
  return required && merchantDeliveryIntent ? { merchantDeliveryIntent } : null;
}

function objectionTo(declaration: DeliveryDeclaration): Objection | null {
  const { merchantDeliveryIntent, grantsInAppDigitalAccess, subjectType } = declaration;
  if (!merchantDeliveryIntent) return 'IOS_DELIVERY_INTENT_REQUIRED';
  if (merchantDeliveryIntent === 'online_virtual') return null;
  if (grantsInAppDigitalAccess || subjectType !== 'activity') return 'IOS_DELIVERY_INTENT_CONFLICT';
  return hasRealPlaceAndTimes(declaration) ? null : 'IOS_DELIVERY_EVIDENCE_REQUIRED';
}

function hasRealPlaceAndTimes({ location, startsAt, endsAt }: DeliveryDeclaration): boolean {
  const place = location?.trim() ?? '';
  const endsAfterStart = Date.parse(endsAt ?? '') > Date.parse(startsAt ?? '');
  return place.length >= MIN_PLACE_LENGTH && !ONLINE_VENUE.test(place) && endsAfterStart;
}
