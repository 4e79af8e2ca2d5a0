/*
 * Renders the pre-check panel: a button that starts a check, the messages of the current or last
 * operation and, once there is a plan, its sections, issues and materials. What changes comes from
 * useSecurePreparation; the component keeps no state of its own and only calls the hook's check,
 * stop, recover and confirmSave. The save button appears only for a plan with a validationPayload,
 * and even then stays disabled until the hook's canSave is true.
 */
import { Button, Card, Notice, Outcome, SectionTitle } from '../../../../ui/widgets';
import { merchantApplicationWriteEnabled } from '../../onboarding/application/merchantApplication';
import { Line } from '../section/controls';
import type { PreparationMaterial } from './findings';
import { type SecurePreparationProps, useSecurePreparation } from './useSecurePreparation';

/**
 * The state is tested before `required`, so only `missing` and `requirement_unknown` get as far as
 * the last two lines. Two files bound on the phone read as 已关联2份，未核验, whether or not the material
 * is required.
 */
function standingOf({ state, count, required }: PreparationMaterial): string {
  if (state === 'not_applicable') return '本次不使用，保留原草稿';
  if (state === 'server_reuse_unverified') return '已有认证记录，等待服务端核验';
  if (state === 'reserved') return '仅预留上传，未核验';
  if (state === 'local') return `已关联${count}份，未核验`;
  // This test has to come before the next one: 'unknown' is a truthy string and would otherwise be
  // shown as required.
  if (required === 'unknown') return '适用条件待确认';
  return required ? '尚缺材料或核验凭证' : '未关联，是否需补交待确认';
}

export function IOSMerchantSecurePreparation(props: SecurePreparationProps) {
  const panel = useSecurePreparation(props);
  const { busy, isFree, message, plan, recordError } = panel;
  // A check reads drafts that were kept for a profile, so without one the check button is off and
  // a notice says what to do first.
  const hasProfile = !!props.journey.merchantProfile;
  return (
    <Card>
      <SectionTitle>完整开户资料预检查</SectionTitle>
      <Notice>
        复用上方四栏已保留的本机草稿，按平台当前场景核对完整资料。只有再次明确确认保存，才会将资料保存到平台；不会提交微信审核或开通收款。
      </Notice>
      {props.dirty && <Notice>还有未保留的本机修改，请先在对应栏保留草稿后重新检查。</Notice>}
      {!hasProfile && <Notice>请先完成主体资料草稿，再检查首次开户材料。</Notice>}
      <Button
        title={busy ? '正在预检查开户资料…' : '检查完整开户资料'}
        disabled={!isFree || !hasProfile}
        onPress={() => void panel.check()}
      />
      {busy && (
        <Button
          variant="light"
          title={panel.isChecking ? '取消开户资料预检查' : '停止等待资料操作'}
          onPress={panel.stop}
        />
      )}
      {message !== '' && <Outcome danger={panel.failed}>{message}</Outcome>}
      {recordError !== '' && <Notice danger>{recordError}</Notice>}
      {panel.isPending && <Notice>有一项原资料保存结果待确认，请先查询原请求，不要重复保存。</Notice>}
      {panel.record && (
        <Button
          variant="light"
          title="查询原资料保存结果"
          disabled={!isFree}
          onPress={() => void panel.recover()}
        />
      )}
      {plan && (
        <>
          <Notice>
            {plan.validationPayload
              ? '完整资料已在本机核对；原实名证件仍由平台复核，本次尚未保存平台资料或提交开户申请。'
              : '本次为资料准备检查，仍有待补齐或核验的项目，当前不能保存完整开户资料。'}
          </Notice>
          {plan.preparation.sections.map(({ key, label, prepared }) => (
            <Line key={key}>
              {label}：{prepared ? '文字或本机绑定已检查，仍须核验' : '待补齐或核对'}
            </Line>
          ))}
          <SectionTitle>仍需补齐与核对</SectionTitle>
          {plan.issues.map((issue, index) => (
            <Notice key={index}>{issue.message}</Notice>
          ))}
          {plan.validationPayload && (
            <>
              {!merchantApplicationWriteEnabled() && (
                <Notice>平台资料保存尚未开放，本机草稿与原请求仍保留。</Notice>
              )}
              <Button
                title="保存完整开户资料到平台"
                disabled={!panel.canSave}
                onPress={() => void panel.confirmSave()}
              />
            </>
          )}
          <SectionTitle>材料用途</SectionTitle>
          {plan.preparation.materials.map((material) => (
            <Line key={material.field}>
              {material.label}：{standingOf(material)}
            </Line>
          ))}
        </>
      )}
    </Card>
  );
}
