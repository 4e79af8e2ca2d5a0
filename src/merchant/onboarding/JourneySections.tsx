import { View } from 'react-native';

import { shortDateTime } from '../../core/dateTime';
import { labelFor } from '../../core/labels';
import { AndroidFlatSection } from '../../ui/pageChrome';
import { Notice, TextLine } from '../../ui/widgets';
import { businessScopeLabels } from './application/merchantFields';
import type { AndroidMerchantJourney } from './journey/merchantJourney';

const STEP_STATES = { completed: '已完成', current: '当前步骤', pending: '待办理', blocked: '暂不能办理' };
const VERIFICATIONS = {
  not_started: '尚未认证',
  draft: '认证资料草稿',
  pending_review: '认证审核中',
  approved: '认证已通过',
  rejected: '认证未通过',
};
const SETTLEMENTS = {
  ready: '平台已配置结算能力',
  gray_release_not_eligible: '当前商户暂未获得结算资格',
  not_configured: '结算能力尚未开通',
};

function Entry({ title, note }: { title: string; note: string }) {
  return (
    <View>
      <TextLine>{title}</TextLine>
      <TextLine kind="hint">{note}</TextLine>
    </View>
  );
}

export function JourneySections({ journey }: { journey: AndroidMerchantJourney }) {
  const { application, accountChanges } = journey;
  return (
    <>
      <AndroidFlatSection>
        <TextLine kind="title">微信商户办理进度</TextLine>
        {journey.steps.map(({ number, label, status }) => (
          <Entry key={number} title={`${number}. ${label}`} note={STEP_STATES[status]} />
        ))}
        {!journey.newApplicationsAvailable && <Notice>新申请暂未开放；已有申请仍可查看进度。</Notice>}
      </AndroidFlatSection>

      <AndroidFlatSection>
        <TextLine kind="title">当前商户</TextLine>
        <TextLine>{journey.legalName || '尚未建立商户资料'}</TextLine>
        <TextLine>{`实名认证：${VERIFICATIONS[journey.verification]}`}</TextLine>
        <TextLine>{`微信申请：${application?.label ?? '尚未发起'}`}</TextLine>
        {application?.lastSyncedAt && (
          <TextLine kind="hint">{`平台记录更新时间：${shortDateTime(application.lastSyncedAt)}`}</TextLine>
        )}
        <TextLine>{SETTLEMENTS[journey.settlementStatus]}</TextLine>
        <TextLine>{`平台配置的业务范围：${labelFor(businessScopeLabels, journey.collectionScope, '尚未确认')}`}</TextLine>
        <TextLine>
          {`APP 场景：${application?.appSceneDeclared ? '已在申请中申报，仍需独立核验绑定' : '尚未在申请中申报'}`}
        </TextLine>
        {!journey.productionRoute && <Notice>当前未确认正式微信进件通道，不会切换到其他支付渠道。</Notice>}
      </AndroidFlatSection>

      {application && (
        <AndroidFlatSection>
          <TextLine kind="title">材料检查清单</TextLine>
          {application.materials.map(({ label, ready }) => (
            <Entry key={label} title={label} note={ready ? '平台已记录' : '尚待补齐或核验'} />
          ))}
        </AndroidFlatSection>
      )}

      <AndroidFlatSection>
        <TextLine kind="title">结算账户变更</TextLine>
        {accountChanges.map(({ id, accountType, label, createdAt }) => (
          <Entry
            key={id}
            title={`${accountType === 'corporate' ? '对公账户' : '经营者账户'} · ${label}`}
            note={shortDateTime(createdAt)}
          />
        ))}
        {accountChanges.length === 0 && <TextLine kind="hint">暂无账户变更记录</TextLine>}
        <Notice>审核通过不等于新账户已生效；以支付机构实际核验结果为准。</Notice>
      </AndroidFlatSection>
    </>
  );
}
