import { useLease } from '../../../core/currentness/useLease';
import { whilePicking } from '../../../core/currentness/whilePicking';
import { isConfirmed } from '../../../core/isConfirmed';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { refusalOr } from '../../../core/messages/refusalOr';
import {
  type PickedInvoicePdf,
  pickMerchantInvoice,
  uploadMerchantInvoice,
} from '../../files/merchantInvoiceFile';
import type { MerchantInvoiceRow } from '../../records/merchantInvoice';
import type { Workspace } from './useMerchantWorkspace';

/** Picks the PDF of an adjustment, asks, and uploads it. Nothing is issued by that. */
export function useAdjustmentUpload(adjustment: MerchantInvoiceRow, { operation, client, form }: Workspace) {
  const stay = useLease([adjustment.id]);

  return function upload(): void {
    let pdf: PickedInvoicePdf | null = null;

    async function pickAndAsk(): Promise<boolean> {
      pdf = await whilePicking(pickMerchantInvoice).catch(() => {
        throw new NonpaymentInputError('PDF选择失败，请确认原文件可读取');
      });
      if (!pdf || !stay.isCurrent()) return false;
      const question = '此步骤只上传本张票据，不会提交开票或修改金额。';
      return (await isConfirmed('上传PDF票据', question, { text: '确认上传' })) && stay.isCurrent();
    }

    void operation.askAndRun(
      pickAndAsk,
      async ({ signal, isCurrent }) => {
        if (!pdf) return;
        // If this upload fails, the file that it was to replace must not be submitted by mistake.
        form.setUploaded(null);
        const lease = await client.documentLease(adjustment, pdf, true, signal);
        await uploadMerchantInvoice(pdf, lease, isCurrent, signal);
        if (!isCurrent()) return;
        form.setUploaded({ reference: lease.reference, sha256: pdf.sha256 });
        return 'PDF已上传，确认票号后再提交，服务器仍会核验文件';
      },
      (error) => refusalOr(error, '票据上传未确认，请重新选择原文件'),
    );
  };
}
