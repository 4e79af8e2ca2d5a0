import { isConfirmed } from '../../../core/isConfirmed';
import { useController } from '../../../core/useController';
import { useIOSPanelBack, useIOSUnsavedChanges } from '../../../ui/ios/routeContext';
import { Header, Notice, Screen } from '../../../ui/widgets';
import { MessageLine, StepButton } from '../../pageParts';
import { useFinancialFocus } from '../../finance/useFinancialRead';
import { IOSMerchantSecurePreparation } from '../preparation/check/IOSMerchantSecurePreparation';
import { SectionPanels } from '../preparation/SectionPanels';
import { IOSMerchantApplicationDraft } from './application/IOSMerchantApplicationDraft';
import { BaseFormCard } from './BaseFormCard';
import { BASE_FORM, createOnboardingPage } from './createOnboardingPage';
import { JourneyCards } from './JourneyCards';
import { MaterialCard } from './material/MaterialCard';
import type { MerchantContext } from './merchantAccess';
import { IOSMerchantSubjectProfile } from './subject/IOSMerchantSubjectProfile';
import { merchantSubjectChoices } from './subject/subjectRules';

interface OnboardingProps {
  context: MerchantContext;
  onExit: () => void;
  uploadsEnabled?: boolean;
}

export function IOSMerchantOnboardingScreen({ context, onExit, uploadsEnabled = false }: OnboardingProps) {
  const focused = useFinancialFocus();
  const [state, page] = useController(
    () => createOnboardingPage(context, uploadsEnabled),
    [context.token, context.accountId, context.communityId, uploadsEnabled],
    focused,
  );
  const { draft, busy } = state;
  const journey = focused ? state.journey : null;
  const isOwnerView = state.owner && journey !== null;
  const disabled = !isOwnerView || !state.loaded || busy;
  const isUnsaved = page.isDirty() || state.picked !== null;
  const answer = isOwnerView && state.place === BASE_FORM ? state.message : null;
  useIOSPanelBack(onExit, focused);
  useIOSUnsavedChanges(isUnsaved);

  async function leave(): Promise<void> {
    const yes = { text: '离开', style: 'destructive' } as const;
    const ask = () => isConfirmed('离开资料准备？', '尚未保留的文字和本机选择将不会保存。', yes, '继续准备');
    if (!isUnsaved || ((await ask()) && page.isShown())) onExit();
  }

  const { merchantShortName, businessScope } = draft.form;
  const baseFields = { merchantShortName, businessScope };
  const saving = {
    context,
    disabled,
    onAdopt: page.edit,
    onPreserve: page.preserve,
    onAccessLost: page.dropOwnerView,
  };

  return (
    <Screen>
      {focused ? (
        <>
          <Header title="商家办理" eyebrow="MERCHANT ONBOARDING" />
          <StepButton title="返回商户服务" disabled={busy} onPress={leave} />
          <Notice>
            商家直接收款进件与内容创作者实名认证、协议分别办理。发布付费内容不等于必须开通微信商户；平台不会代替商家收款或代替法人授权。
          </Notice>
          {answer === null && <MessageLine {...state} />}
          {busy && <StepButton title="取消本次准备" onPress={page.cancel} />}
          <StepButton
            title={busy ? '正在读取或准备资料…' : '刷新商家办理状态'}
            variant="dark"
            disabled={busy}
            onPress={page.load}
          />
          {journey && <JourneyCards journey={journey} capabilities={state.capabilities} />}
          {!isOwnerView && <Notice>当前只可查看已获授权的申请状态，未显示本机商家准备资料。</Notice>}
        </>
      ) : (
        <Notice>已离开商家办理页</Notice>
      )}
      {isOwnerView && (
        <>
          <IOSMerchantSubjectProfile
            {...saving}
            journey={journey}
            fields={draft.form}
            onSaved={() => void page.subjectSaved()}
          />
          <BaseFormCard
            {...{ page, draft, disabled, answer }}
            choices={merchantSubjectChoices(journey, context)}
          />
          <IOSMerchantApplicationDraft {...saving} fields={baseFields} />
          <SectionPanels
            {...{ context, journey, businessScope, disabled }}
            unkept={page.unkeptSections}
            onDirtyChange={page.reportSection}
          />
          <IOSMerchantSecurePreparation
            {...{ context, journey, disabled }}
            fields={baseFields}
            dirty={page.isDirty()}
          />
        </>
      )}
      {isOwnerView && <MaterialCard {...{ context, page, state, disabled, uploadsEnabled }} />}
    </Screen>
  );
}
