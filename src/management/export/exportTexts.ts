import type { DataExportResult } from './createDataExportClient';
import type { DataExportKind } from './exportTarget';

export const EXPORT_TITLES: Record<DataExportKind, string> = {
  members: '导出成员资料',
  registrations: '导出报名资料',
  learners: '导出学员资料',
};

export function privacyWarning(kind: DataExportKind): string {
  const contents =
    kind === 'learners'
      ? '资料包含学员身份、学习记录及微信账号识别信息。'
      : '资料包含姓名、手机号及微信账号识别信息。';
  return `${contents}继续后会记录本次资料访问，并由你选择文件保存位置。已保存的文件不会随退出登录删除，请妥善保管。`;
}

export function saveSentence({ status, count }: DataExportResult): string {
  if (status === 'saved') return `已保存 ${count} 条资料。请仅分享给获准处理这些资料的人。`;
  return status === 'empty' ? '当前没有可导出的资料' : '已取消保存，未报告导出完成';
}
