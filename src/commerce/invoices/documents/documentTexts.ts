import { isConfirmed } from '../../../core/isConfirmed';
import { dialogs } from '../../../platform/dialogs';
import type { InvoiceFileKind } from '../../documents/validateInvoiceBytes';
import type { InvoiceSaveResult } from './createInvoiceNativeActions';
import type { DeliveryMode } from './invoiceDocumentTarget';

export const OPENED = {
  opened: '已交由浏览器打开，请在浏览器中查看结果。',
  unavailable: '电子票据尚未准备好，请稍后刷新再试。',
};

export const SAVED: Record<InvoiceSaveResult, string> = {
  saved: '原票已保存到所选位置。',
  saved_viewer_requested: '原票已保存，并交由本机应用打开；实际查看结果以该应用为准。',
  saved_no_viewer: '原票已保存，但本机暂无可打开此格式的应用。',
  cancelled: '已取消保存。',
  unavailable: '该格式原票尚未准备好，请稍后再试。',
};

export const NOT_SAVED = '原票未保存或结果未确认，请核对原记录与所选位置后重试。';

export const askToOpen = (mode: DeliveryMode): Promise<boolean> =>
  mode === 'stored'
    ? isConfirmed(
        '查看电子票据',
        '将通过浏览器打开票据。浏览器可能保留下载文件或浏览记录，请在可信设备上查看。',
        { text: '继续查看' },
      )
    : isConfirmed(
        '向开票服务领取原票',
        '将向开票服务请求原票并记录下载次数，可能触发供应商处理。确认后通过浏览器打开，请在可信设备上查看。',
        { text: '确认领取' },
      );

const SAVE_QUESTIONS = {
  stored: { title: '保存电子原票', start: '仅读取已存原票，不自动向供应商领取。' },
  provider: { title: '领取并保存原票', start: '本次会向开票服务领取一次原票并记录下载次数，不自动重试。' },
};

/** Null when the member won't save. */
export async function askForFormat(mode: DeliveryMode): Promise<InvoiceFileKind | null> {
  const { title, start } = SAVE_QUESTIONS[mode];
  const pressed = await dialogs.show({
    title,
    message: `${start}请选择格式及系统保存位置。保存前将重新核对本人、原发票与原页；取消不会视为保存成功。`,
    dismissible: true,
    buttons: [{ text: '取消', style: 'cancel' }, { text: 'PDF' }, { text: 'OFD' }],
  });
  return ([null, 'pdf', 'ofd'] as const)[pressed ?? 0] ?? null;
}
