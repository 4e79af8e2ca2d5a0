import { labelFor } from '../../core/labels';
import { activityStatusLabel } from './activityLabels';

export const statusLine = (
  { status, isListed }: { status: string; isListed: boolean },
  count: string,
): string => `${labelFor(activityStatusLabel, status, '')} · ${isListed ? '已上架' : '已下架'} · ${count}`;
