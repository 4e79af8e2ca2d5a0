import { Text, View } from 'react-native';

import type { RegistrationStatus } from '../../activities/registration/registrationStatus';
import { androidDateTime } from '../../core/dateTime';
import { labelFor } from '../../core/labels';
import { serverMoney } from '../../core/money';
import type { Navigate } from '../../navigation/routes';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Pressable } from '../../ui/Pressable';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, ButtonRow, Card } from '../../ui/widgets';
import type { ActivityDetail } from './createActivityDetails';
import { canCancel, type OwnRegistration, showsCheckinCode } from './ownRegistration';

export interface RegistrationCardProps {
  registration: OwnRegistration;
  detail: ActivityDetail | undefined;
  navigate: Navigate;
  onRetry: () => void;
}

const STATUSES: Record<RegistrationStatus, string> = {
  pending_payment: '待支付',
  confirmed: '已报名',
  waitlisted: '候补中',
  cancelled: '已取消',
  refunding: '退款处理中',
  refunded: '已退款',
  checked_in: '已签到',
  attended: '已参加',
};

function linesOf(detail: ActivityDetail | undefined): [title: string, meta: string] {
  if (detail?.activity) {
    const { title, startsAt, location } = detail.activity;
    return [title, `${androidDateTime(startsAt)} · ${location}`];
  }
  return detail?.state === 'failed'
    ? ['活动暂不可查看', '可重试当前活动详情']
    : ['活动加载中', '正在同步活动信息'];
}

export function RegistrationCard({ registration, detail, navigate, onRetry }: RegistrationCardProps) {
  const { id, activityId, status, amountMinor, checkinCode } = registration;
  const styles = useRecordStyles();
  const ticket = useTicketStyles();
  const [title, meta] = linesOf(detail);
  const standing = labelFor(STATUSES, status, '');
  const price = amountMinor === 0 ? '免费' : serverMoney(amountMinor);
  const open = () => navigate('activityDetail', activityId);
  return (
    <Card testID={`registration-${id}`}>
      <Pressable
        role="button"
        aria-label={`查看活动：${detail?.activity?.title ?? '报名记录'}`}
        accessibilityValue={{ text: [standing, price, meta].filter(Boolean).join('，') }}
        onPress={open}
        style={styles.lines}
      >
        <View style={styles.spread}>
          <Text style={[styles.accent, styles.wide]}>{standing}</Text>
          <Text style={styles.name}>{price}</Text>
        </View>
        <Text style={styles.title}>{title}</Text>
        <Text style={styles.meta}>{meta}</Text>
        {showsCheckinCode(registration) && (
          <View style={ticket.frame}>
            <Text style={styles.accent}>签到码</Text>
            <Text selectable style={ticket.code}>
              {checkinCode}
            </Text>
          </View>
        )}
      </Pressable>
      <ButtonRow>
        <Button title="查看活动" variant="light" onPress={open} />
        {detail?.state === 'failed' && <Button title="重试活动详情" variant="light" onPress={onRetry} />}
        {canCancel(registration, detail?.activity) && (
          <Button title="取消报名" variant="danger" onPress={() => navigate('activities', activityId)} />
        )}
      </ButtonRow>
    </Card>
  );
}

const useTicketStyles = paletteStyles((palette) => ({
  frame: {
    alignItems: 'center',
    padding: 10,
    borderRadius: socialTokens.radius.control,
    backgroundColor: palette.accentSurface,
  },
  code: { ...socialTypography.pageTitle, letterSpacing: 2, color: palette.text },
}));
