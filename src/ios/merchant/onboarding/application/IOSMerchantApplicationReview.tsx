import { Notice, SectionTitle, TextLine } from '../../../../ui/widgets';
import { merchantReviewModel } from './merchantReviewModel';

export function IOSMerchantApplicationReview({ application }: { application: unknown }) {
  let model;
  try {
    model = merchantReviewModel(application);
  } catch {
    return <Notice>审核资料暂不完整，请刷新已保存的申请。</Notice>;
  }
  if (!model) return <Notice>尚无已保存的微信进件申请；先完成主体资料，不会自动创建新申请。</Notice>;

  return (
    <>
      <SectionTitle>已保存申请与资料核对</SectionTitle>
      <TextLine selectable>平台申请号：{model.applicationNo}</TextLine>
      <TextLine>当前环节：{model.stage}</TextLine>
      <TextLine>{`资料版本：第 ${model.revision} 版 · 已补件 ${model.supplementRevision} 次`}</TextLine>
      <TextLine>商户号（遮罩）：{model.merchant}</TextLine>
      <TextLine>最近同步：{model.syncedAt}</TextLine>
      <Notice>{model.signing}</Notice>
      {model.feedback !== null && <Notice>{`审核反馈：${model.feedback}`}</Notice>}
      <SectionTitle>资料核对清单</SectionTitle>
      {model.materials.map(({ code, label, ready }) => (
        <TextLine key={code}>{`${label} · ${ready ? '已核对' : '待补齐'}`}</TextLine>
      ))}
      {model.materials.length === 0 && <Notice>材料清单暂未返回，不能据此认定材料已齐全。</Notice>}
      <Notice>{model.nextStep}</Notice>
    </>
  );
}
