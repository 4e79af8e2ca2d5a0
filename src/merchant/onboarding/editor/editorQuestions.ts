import { isConfirmed } from '../../../core/isConfirmed';
import type { MerchantWriteAction } from '../application/pendingRecord';

export const actionTitles: Record<MerchantWriteAction, string> = {
  profile: '保存主体资料',
  save: '保存微信申请草稿',
  submit: '提交微信审核',
  supplement: '提交补充材料',
  sync: '查询微信最新状态',
};

export function confirmAction(action: MerchantWriteAction): Promise<boolean> {
  const effect =
    action === 'sync'
      ? '将向微信查询原申请状态，不会创建新申请。'
      : '请核对当前主体、资料及申请。确认后才发送本次操作，不会自动发起付款。';
  return isConfirmed(
    actionTitles[action],
    `${effect}\n进件通过不代表APP收款已开通。`,
    { text: '确认继续' },
    '返回核对',
  );
}

export const confirmUpload = () =>
  isConfirmed(
    '确认上传安全材料',
    '材料仅上传到服务器授权的私有存储，不复制到应用缓存，也不发送给其他收款平台。',
    {
      text: '确认上传',
    },
  );

export const confirmAuthorization = () =>
  isConfirmed(
    '前往微信确认',
    '请由负责人本人完成微信签约。返回APP后只查询服务器记录，不将浏览器返回当作审核通过。',
    {
      text: '前往微信',
    },
  );

export const confirmRereading = () =>
  isConfirmed(
    '保留未保存内容？',
    '重新读取会放弃本页未保存的编辑，不会清除原办理记录。',
    { text: '重新读取' },
    '继续编辑',
  );

export const confirmClosing = () =>
  isConfirmed(
    '有未保存的内容',
    '关闭后会清除本次未保存资料。',
    { text: '放弃并返回', style: 'destructive' },
    '继续编辑',
  );
