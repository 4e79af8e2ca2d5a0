import { useCallback, useEffect, useState } from 'react';

import { useOperation } from '../../../../core/currentness/useOperation';
import { serverNow } from '../../../../core/serverClock';
import { whenReached } from '../../../../core/whenReached';
import { OpaqueRenderScope } from '../../../../navigation/useOpaqueRenderKey';
import { Notice, SpacedButton } from '../../../../ui/widgets';
import { readFailure } from '../../../failureSentences';
import { useFinancialFocus } from '../../useFinancialRead';
import {
  acquireInvoiceLink,
  type InvoiceDocument,
  invoiceFingerprint,
  openInvoiceLink,
} from './invoiceDocument';
import type { InvoiceDocumentLink } from './safeInvoiceLink';

export interface IOSInvoiceDownloadProps extends InvoiceDocument {
  enabled: boolean;
}

/** Fetches a short-lived link and hands it to the system. Out of sight, or for a changed record, it forgets all. */
export function IOSInvoiceDownload(props: IOSInvoiceDownloadProps) {
  const { scope, invoice, adjustment, enabled } = props;
  const active = useFinancialFocus() && enabled;
  return (
    <OpaqueRenderScope identity={JSON.stringify([scope, invoiceFingerprint(invoice), adjustment, active])}>
      <Download {...props} active={active} />
    </OpaqueRenderScope>
  );
}

function Download({ enabled, active, ...document }: IOSInvoiceDownloadProps & { active: boolean }) {
  const [link, setLink] = useState<InvoiceDocumentLink | null>(null);
  const { busy, message, run, say } = useOperation([], {
    active,
    sentenceFor: readFailure('获取结果尚未确认；请先核对发票进度，再决定是否重新获取，不会自动重试'),
    onLeave: () => setLink(null),
  });

  const expire = useCallback(() => {
    setLink(null);
    say('下载链接已过期，请重新获取发票文件');
  }, [say]);
  useEffect(() => (link ? whenReached(link.until, expire) : undefined), [link, expire]);

  const acquire = () =>
    run(async (running) => {
      setLink(null);
      const acquired = await acquireInvoiceLink(document, running);
      if (running.isCurrent()) setLink(acquired);
      return '链接仅在本页短时保留，请确认后打开；获取链接不代表文件已打开或保存';
    });

  function open(held: InvoiceDocumentLink): void {
    if (held.until <= serverNow()) return expire();
    void run(async (running) => {
      say(message);
      await openInvoiceLink(document, held, running).catch((error: unknown) => {
        if (running.isCurrent()) setLink(null);
        throw error;
      });
      return '已交给系统打开，不代表文件已保存到设备';
    }, readFailure('当前链接无法安全打开，请先核对发票状态'));
  }

  const name = document.adjustment ? '红字发票' : '电子发票';
  return (
    <>
      {!enabled && <Notice>本版暂不获取正式票据，仍可查询发票进度。</Notice>}
      {message !== '' && <Notice>{message}</Notice>}
      <SpacedButton
        title={`获取${name}`}
        variant="light"
        disabled={!enabled || busy}
        onPress={() => void acquire()}
      />
      {link && <SpacedButton title={`打开${name}`} disabled={busy} onPress={() => open(link)} />}
    </>
  );
}
