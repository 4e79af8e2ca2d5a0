/*
 * Two buttons share one operation, so both are disabled while either document is being opened, and
 * any failure shows the same sentence.
 */
import { useOperation } from '../../core/currentness/useOperation';
import { links } from '../../platform/links';
import { Button, Notice } from '../../ui/widgets';

/** Opens the full legal texts on this web origin, in the phone's browser. */
export function IOSLegalDocuments({ webUrl }: { webUrl: string }) {
  const { busy, message, run } = useOperation([], {
    sentenceFor: () => '暂时无法打开协议，请检查网络后重试。',
    followsForeground: false,
  });
  const open = (document: 'privacy' | 'terms') =>
    void run(() => links.open(`${webUrl.replace(/\/+$/, '')}/legal/${document}`));
  return (
    <>
      <Button title="查看完整隐私政策" variant="light" disabled={busy} onPress={() => open('privacy')} />
      <Button title="查看完整用户协议" variant="light" disabled={busy} onPress={() => open('terms')} />
      {message !== '' && <Notice danger>{message}</Notice>}
    </>
  );
}
