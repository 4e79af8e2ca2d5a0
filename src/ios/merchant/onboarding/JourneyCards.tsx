import { labelFor } from '../../../core/labels';
import { userFacingNotice, userStatusLabel } from '../../../core/messages/userFacing';
import { Card, Notice, SectionTitle, TextLine } from '../../../ui/widgets';
import { IOSMerchantApplicationReview } from './application/IOSMerchantApplicationReview';
import { directAppPaymentEnabled, type MerchantCapabilitiesReply } from './merchantCapabilities';
import type { MerchantJourney } from './merchantJourney';

const STEP_STATUSES = { current: '正在办理', completed: '已完成', pending: '待办理', blocked: '待补充条件' };

interface JourneyCardsProps {
  journey: MerchantJourney;
  capabilities: MerchantCapabilitiesReply | null;
}

/** What everyone sees who may read the community's merchant side. */
export function JourneyCards({ journey, capabilities }: JourneyCardsProps) {
  const profile = journey.merchantProfile;
  const { application, blockedReasons } = journey.providerApplication;
  const collection = directAppPaymentEnabled(capabilities, journey)
    ? '已读取到本社群微信 APP 直接收款能力'
    : '尚无经确认的本社群微信 APP 直接收款能力';
  return (
    <>
      <Card>
        <SectionTitle>当前申请与主体</SectionTitle>
        <TextLine kind="label">{profile?.legalName || '尚无已保存的商家主体'}</TextLine>
        <TextLine>主体资料：{profile ? userStatusLabel(profile.status) : '尚未办理'}</TextLine>
        <TextLine>支付机构申请：{application ? userStatusLabel(application.status) : '尚未提交'}</TextLine>
        {journey.steps.map(({ step, label, status }, index) => (
          <TextLine key={index}>
            {step}. {userFacingNotice(label, '办理步骤')} · {labelFor(STEP_STATUSES, status)}
          </TextLine>
        ))}
        {blockedReasons.map((reason, index) => (
          <Notice key={index}>
            {userFacingNotice(reason, '当前申请还需核对材料或办理条件，请联系支持确认')}
          </Notice>
        ))}
        <Notice>
          主体草稿保存与微信审核分别办理。授权和签约需由法定代表人本人在支付机构完成，不会自动发送进件、签约或结算账户变更。
        </Notice>
        <IOSMerchantApplicationReview application={application} />
      </Card>
      <Card>
        <SectionTitle>本社群收款能力</SectionTitle>
        <TextLine>{capabilities ? collection : '收款能力暂未读取成功'}</TextLine>
        <Notice>商户已激活不等于已具备 APP 收款资格。没有对应能力时，不改用平台代收。</Notice>
      </Card>
    </>
  );
}
