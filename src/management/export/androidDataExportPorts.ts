import { nativeEntityId } from '../../core/ids';
import { isKeyOf, recordOf } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { files } from '../../platform/files';
import { ownModule } from '../../platform/ownModule';
import { saveDialog } from '../../platform/saveDialog';
import { shareSheet } from '../../platform/shareSheet';
import { createCsvExportModule, type ExportErrorCode } from './createCsvExportModule';

export type SaveAnswer = { status: 'saved'; handle: string } | { status: 'cancelled' };

export interface DataExportPorts {
  available(): boolean;
  save(scope: string, fileName: string, csv: string[]): Promise<SaveAnswer>;
  share(scope: string, handle: string): Promise<void>;
  cancel(scope: string): void;
}

const CALLS = ['saveCsv', 'shareSaved', 'cancel'] as const;

const SENTENCES: Record<ExportErrorCode, string> = {
  EXPORT_SAVE_FAILED: '保存结果尚未确认，请检查所选位置，不会自动重试',
  EXPORT_TOO_LARGE: '资料较多，请使用网页版导出',
  EXPORT_BUSY: '请先关闭当前保存窗口',
  EXPORT_SCOPE_CHANGED: '分享入口已失效，请从所选保存位置查看文件',
  EXPORT_SHARE_FAILED: '无法打开系统分享，请从所选保存位置查看文件',
  EXPORT_INVALID: '无法保存这份导出资料，请重新打开',
};

const findModule = ownModule('ZtvDataExport', () =>
  saveDialog.isAvailable() ? createCsvExportModule({ saveDialog, shareSheet, files }) : null,
);

async function call(
  name: (typeof CALLS)[number] | 'saveCsvPieces',
  missing: string,
  ...input: (string | string[])[]
): Promise<unknown> {
  const module = findModule();
  if (typeof module?.[name] !== 'function') throw new NonpaymentInputError(missing);
  try {
    return await module[name](...input);
  } catch (error) {
    const { code } = recordOf(error);
    throw isKeyOf(SENTENCES, code) ? new NonpaymentInputError(SENTENCES[code]) : error;
  }
}

const UNSUPPORTED = '本安装包暂不支持安全导出，请更新后重试';

export const androidDataExportPorts: DataExportPorts = {
  available: () => CALLS.every((name) => typeof findModule()?.[name] === 'function'),
  async save(scope, fileName, csv) {
    // A native module takes the file only as one string.
    const saving = findModule()?.saveCsvPieces
      ? call('saveCsvPieces', UNSUPPORTED, scope, fileName, csv)
      : call('saveCsv', UNSUPPORTED, scope, fileName, csv.join(''));
    const { status, handle } = recordOf(await saving);
    if (status === 'cancelled') return { status };
    if (status !== 'saved' || typeof handle !== 'string')
      throw new NonpaymentInputError(SENTENCES.EXPORT_SAVE_FAILED);
    return { status, handle: nativeEntityId(handle) };
  },
  async share(scope, handle) {
    await call('shareSaved', '本安装包暂不支持文件分享', scope, handle);
  },
  cancel: (scope) => void call('cancel', UNSUPPORTED, scope).catch(() => {}),
};
