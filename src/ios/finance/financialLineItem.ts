/** One entry of a list of money records, ready to be shown. */
export interface FinancialLineItem {
  id: string;
  title: string;
  lines: string[];
}
