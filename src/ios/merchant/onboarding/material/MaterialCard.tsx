/*
 * Draws the card on which a merchant picks and uploads a material, from the page's state alone. It
 * keeps no state of its own: presses go to the page's pick and upload, and the results come back
 * through the draft, the picked file and the stage. A pending material closes both buttons, while
 * switched-off uploads close only the second, so files can still be chosen locally.
 */
import { isAhead } from '../../../../core/dateTime';
import { labelFor } from '../../../../core/labels';
import { Card, Notice, SectionTitle, TextLine } from '../../../../ui/widgets';
import { StepButton } from '../../../pageParts';
import type { OnboardingPage, OnboardingState } from '../createOnboardingPage';
import type { MerchantContext } from '../merchantAccess';
import type { MerchantDraftMaterial } from '../merchantDraft';
import { IOSMerchantMaterialRecord, kilobytes } from './IOSMerchantMaterialRecord';

interface MaterialCardProps {
  context: MerchantContext;
  page: OnboardingPage;
  state: OnboardingState;
  disabled: boolean;
  uploadsEnabled: boolean;
}

function stageText({ draft, journey, stage, progress }: OnboardingState): string | null {
  const preparedFor = draft.material?.merchantProfileId;
  // Ownership outranks progress. While no journey is loaded the current id is undefined, so a
  // material with a recorded profile gets this sentence then as well.
  if (preparedFor && preparedFor !== journey?.merchantProfile?.id) {
    return '原材料属于另一主体，仅保留本机记录，不在当前主体使用。';
  }
  const texts = {
    selected: '材料已选择，尚未传送',
    authorizing: '正在核对材料传送权限',
    uploading: `正在传送材料 ${progress}%（不代表安全核验完成）`,
    awaiting_verification: '材料传送已完成，等待核验；尚未提交申请',
  };
  // The draft's "interrupted" stage has no entry above, which leaves it the sentence about a
  // stopped transfer.
  return stage && labelFor(texts, stage, '传送已中止，原材料本机记录保留；不会重复上传');
}

function recordText({ pending, expiresAt }: MerchantDraftMaterial): string {
  // Pending is tested before the expiry, since an unknown outcome must not be presented as a
  // record that can simply be prepared again.
  if (pending) {
    return '原材料上传结果尚待核对，不会重复上传。当前版本暂无材料核验查询；刷新办理状态不代表核验通过，请保留原记录。';
  }
  // A null expiry means that none was recorded, and it isn't treated as expired.
  return expiresAt === null || isAhead(expiresAt)
    ? '存在已传输材料的临时记录，仍需安全核验，未提交微信。'
    : '材料临时凭证已过期，请先核对原记录后重新准备。';
}

export function MaterialCard({ context, page, state, disabled, uploadsEnabled }: MaterialCardProps) {
  const { draft, picked, journey } = state;
  const isClosed = disabled || draft.material?.pending;
  const stage = stageText(state);
  return (
    <Card>
      <SectionTitle>申请材料准备</SectionTitle>
      <IOSMerchantMaterialRecord
        {...{ context, draft }}
        profileId={journey?.merchantProfile?.id}
        authorized={!disabled}
      />
      {stage !== null && <Notice>{stage}</Notice>}
      <Notice>
        仅选择本机原始材料。图片最多5MB，补充PDF最多7.5MB；身份证、受益人和行业资质须按正式清单补齐，本页不替代完整进件。
      </Notice>
      <StepButton title="选择办理材料" disabled={isClosed} onPress={page.pick} />
      {picked && <TextLine>{`${picked.fileName} · ${kilobytes(picked.byteSize)} KB · 尚未上传`}</TextLine>}
      {draft.material && <Notice>{recordText(draft.material)}</Notice>}
      <StepButton
        title="上传所选材料"
        variant="dark"
        disabled={isClosed || !uploadsEnabled || !picked}
        onPress={() => page.upload()}
      />
      {!uploadsEnabled && <Notice>暂未开放材料上传。可先在本机准备资料，尚未提交申请。</Notice>}
    </Card>
  );
}
