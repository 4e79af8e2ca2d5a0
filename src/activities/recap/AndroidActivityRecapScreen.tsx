import { Text } from 'react-native';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import { androidDateTime } from '../../core/dateTime';
import { isUuidText } from '../../core/ids';
import { fieldsOf } from '../../core/request/apiError';
import { androidRequestErrorMessage } from '../../core/request/errorMessages';
import { useReading } from '../../core/useReading';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Button, Card, Header, Notice, Screen } from '../../ui/widgets';
import type { ActivityRecap } from './activityRecap';
import { createAndroidActivityRecapClient, recapPath } from './createAndroidActivityRecapClient';
import { RecapMediaCard } from './RecapMediaCard';

export interface ActivityRecapProps {
  accountId: string;
  token: string;
  activityId: string;
  onBack: () => void;
}

/** What the organisers wrote after an activity. It stands in the place of the page that opened it. */
export function AndroidActivityRecapScreen(props: ActivityRecapProps) {
  const { accountId, token, activityId, onBack } = props;
  if (isUuidText(accountId) && isUuidText(activityId) && token) return <Recap {...props} />;
  return (
    <Screen>
      <Notice>活动资料暂不完整，请返回重新打开。</Notice>
      <Button title="返回活动详情" onPress={onBack} />
    </Screen>
  );
}

function Recap({ accountId, token, activityId, onBack }: ActivityRecapProps) {
  const lease = useLease([accountId, token, activityId]);
  const { active, isCurrent } = lease;
  const { value, loading, error, reload } = useReading([lease], {
    paused: !active,
    read: (signal) =>
      createAndroidActivityRecapClient({
        accountId,
        token,
        activityId,
        isCurrent,
        request: apiRequest,
        onSessionExpired: notifySessionExpiredFromExternal,
      }).load(signal),
    failure(cause) {
      const { status, code } = fieldsOf(cause);
      const fallback = '活动回顾暂时无法加载，请重试。';
      return androidRequestErrorMessage({ path: recapPath(activityId), status, code, fallback });
    },
  });
  const back = <Button title="返回活动详情" variant="light" onPress={() => isCurrent() && onBack()} />;

  return (
    <Screen androidScrollKey={`activity-recap:${activityId}`} androidScrollReady={value !== null}>
      <Header title="活动回顾" eyebrow="EVENT RECAP" action={back} />
      {loading && <Notice>正在加载活动回顾…</Notice>}
      {!active && <Notice>返回前台后重新加载活动回顾。</Notice>}
      {error !== '' && <Notice danger>{error}</Notice>}
      {active && !loading && !error && !value && <Notice>活动回顾尚未发布，或活动暂不可查看。</Notice>}
      <Button title="刷新活动回顾" variant="light" disabled={loading || !active} onPress={reload} />
      {value && <RecapArticle recap={value} />}
    </Screen>
  );
}

function RecapArticle({ recap: { title, publishedAt, body, media } }: { recap: ActivityRecap }) {
  const styles = useStyles();
  const paragraphs = body.split(/\n{2,}/).filter((paragraph) => paragraph !== '');
  return (
    <>
      <Card style={styles.head}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        <Text style={styles.time}>发布时间：{androidDateTime(publishedAt)}</Text>
      </Card>
      {paragraphs.map((paragraph, place) => (
        <Text key={place} style={styles.paragraph}>
          {paragraph}
        </Text>
      ))}
      {media.map((item) => (
        <RecapMediaCard key={item.id} media={item} recapTitle={title} />
      ))}
    </>
  );
}

const useStyles = paletteStyles((palette) => ({
  head: { gap: 6, marginTop: 12, marginBottom: 16 },
  title: { ...socialTypography.pageTitle, color: palette.text },
  time: { ...socialTypography.meta, color: palette.secondaryText },
  paragraph: { ...socialTypography.body, marginBottom: 16, color: palette.text },
}));
