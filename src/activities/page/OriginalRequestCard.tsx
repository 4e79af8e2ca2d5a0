import { Text } from 'react-native';

import { Button, Card } from '../../ui/widgets';
import type { ActivityPageRecord } from '../free/activityPageRecord';
import { androidFreeActivityRegistrationEnabled } from '../free/createAndroidFreeActivityRegistrationClient';
import type { FreeOriginalLookup } from '../free/freeOriginal';
import type { ActivityPage } from './useActivityPage';
import { usePageStyles } from './usePageStyles';

const UNSETTLED = '原报名结果尚未确认，先核对原记录；不会自动重新报名';
const TEXTS: Partial<Record<FreeOriginalLookup['state'], string>> = {
  empty: '没有需要恢复的原报名请求',
  completed: '原报名已核对，请以当前报名状态为准',
  not_found: '原报名暂未查到；仅可明确恢复同一原请求',
};

interface OriginalRequestCardProps {
  page: ActivityPage;
  activity: ActivityPageRecord;
  isRegistered: boolean;
}

/** What became of the registration request that this phone has stored. */
export function OriginalRequestCard({ page, activity, isRegistered }: OriginalRequestCardProps) {
  const styles = usePageStyles();
  const { lookup } = page.state;
  return (
    <Card>
      <Text style={styles.line}>{TEXTS[lookup?.state ?? 'unknown'] ?? UNSETTLED}</Text>
      <Button title="核对原报名" variant="light" disabled={page.busy} onPress={page.reload} />
      {lookup?.state === 'not_found' && lookup.amountMinor === 0 && (
        <Button
          title="恢复同一原报名请求"
          variant="light"
          disabled={page.busy || isRegistered || !androidFreeActivityRegistrationEnabled()}
          onPress={() => page.retryOriginal(activity)}
        />
      )}
    </Card>
  );
}
