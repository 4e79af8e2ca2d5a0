import { type ReactElement, useState } from 'react';

import { apiRequest } from '../../core/api';
import { userFacingError } from '../../core/messages/userFacing';
import { useReading } from '../../core/useReading';
import { useIOSRouteFocus } from '../../ui/ios/routeContext';
import { ChoiceRow, Notice, RecordCard, Screen, SpacedButton } from '../../ui/widgets';
import { ANALYTICS_PERIODS } from '../reports/communityAnalytics';
import { analyticsLines } from './recordLines';
import { verifyCommunityAnalytics } from './recordVerifiers';

interface AnalyticsProps {
  token: string;
  communityId: string;
  top: ReactElement;
}

export function Analytics({ token, communityId, top }: AnalyticsProps) {
  const [days, setDays] = useState(30);
  const {
    value: lines,
    error,
    reload,
  } = useReading([days], {
    async read(signal) {
      const path = `/communities/${encodeURIComponent(communityId)}/analytics?days=${days}`;
      return analyticsLines(
        verifyCommunityAnalytics(await apiRequest(path, { signal }, token), communityId, days),
      );
    },
    failure: (cause) => userFacingError(cause, '统计读取失败', { operation: 'read' }),
    paused: !useIOSRouteFocus().focused,
  });

  return (
    <Screen>
      {top}
      <ChoiceRow
        choices={ANALYTICS_PERIODS.map((period) => ({ value: period, label: `最近 ${period} 天` }))}
        selected={days}
        onSelect={setDays}
        role="button"
      />
      {!lines && <Notice danger={error !== ''}>{error || '正在读取经营统计…'}</Notice>}
      <SpacedButton title="刷新统计" variant="light" onPress={reload} />
      {lines && <RecordCard lines={lines} />}
    </Screen>
  );
}
