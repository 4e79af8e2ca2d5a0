import { yuanToFen } from '../../../core/money';

/** The fen of typed yuan, exactly and without trimming. */
export function parseApplicationAmount(text: string): number {
  const minor = yuanToFen(text, { digits: 13 });
  if (minor === null) throw new Error('请填写正确金额，最多两位小数，例如100或100.50');
  if (minor === 0) throw new Error('请填写有效的申请金额');
  return minor;
}
