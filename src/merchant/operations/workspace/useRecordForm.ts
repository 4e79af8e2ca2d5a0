import { useState } from 'react';

import type { MerchantInvoiceRow } from '../../records/merchantInvoice';
import type { MerchantRefund, MerchantRefundDecisionInput } from '../../records/merchantRefund';

const NO_TEXTS = {
  reason: '',
  value: '',
  code: '',
  number: '',
  purchaserName: '',
  purchaserTaxNo: '',
  deliveryEmail: '',
};

interface RecordForm {
  selected: MerchantRefund | MerchantInvoiceRow | null;
  /** Counts up, so that a form which was given up never comes back with its input. */
  opening: number;
  /** The service fee for which an invoice is being asked. */
  feeId: string | null;
  texts: typeof NO_TEXTS;
  uploaded: { reference: string; sha256: string } | null;
}

export type OpenRecord = Partial<Pick<RecordForm, 'selected' | 'feeId'>>;

const CLOSED: RecordForm = { selected: null, opening: 0, feeId: null, texts: NO_TEXTS, uploaded: null };

/** The one record that is being handled, with what was typed for it. */
export function useRecordForm() {
  const [form, setForm] = useState(CLOSED);
  // The way of approving outlasts the form, and is no unsaved input.
  const [mode, setMode] = useState<MerchantRefundDecisionInput['mode']>('full');
  return {
    ...form,
    mode,
    setMode,
    isDirty: form.uploaded !== null || Object.values(form.texts).some(Boolean),
    /** Empties the form, and opens it for another record if one is given. */
    reset: (record: OpenRecord = {}) =>
      setForm(({ opening }) => ({ ...CLOSED, ...record, opening: opening + 1 })),
    setUploaded: (uploaded: RecordForm['uploaded']) => setForm((now) => ({ ...now, uploaded })),
    field: (name: keyof typeof NO_TEXTS) => ({
      value: form.texts[name],
      onChangeText: (text: string) => setForm((now) => ({ ...now, texts: { ...now.texts, [name]: text } })),
    }),
  };
}
