import type { CourseRecord } from '../course';

/** What the course page gives to its acquisition section, and the section to each of its panels. */
export interface AcquisitionProps {
  accountId: string;
  token: string;
  course: CourseRecord;
  /** Reads the course page again. That takes the section of a priced course away and brings a new one. */
  onGranted: () => Promise<void>;
  onRecharge?: () => void;
  /** Without an id, the list of all orders. */
  onOrders?: (orderId?: string) => void;
}

export interface PurchasePanelProps extends AcquisitionProps {
  /** The panel only settles the record that the phone holds, and begins nothing new. */
  recoveryOnly?: boolean;
}
