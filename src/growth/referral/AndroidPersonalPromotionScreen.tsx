import { useRef } from 'react';
import { Text, View } from 'react-native';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import { useController } from '../../core/useController';
import type { Navigate } from '../../navigation/routes';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { useAndroidSocialColors } from '../../ui/appearance/useAndroidAppearance';
import { AndroidSubpageHeader } from '../../ui/pageChrome';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Screen, Spoken } from '../../ui/widgets';
import { AndroidPersonalAction, personalReferralLayout as layout } from './AndroidPersonalAction';
import { AndroidPersonalReferralMedia } from './AndroidPersonalReferralMedia';
import { createPromotionPage } from './createPromotionPage';
import { InvitedUsers } from './InvitedUsers';

export interface AndroidPersonalPromotionScreenProps {
  accountId: string;
  token: string;
  navigate: Navigate;
}

/** The page is made anew at each return to the app, and not on leaving: a share sheet still needs its poster. */
function usePromotionPage(accountId: string, token: string) {
  const lease = useLease([accountId, token]);
  const lastStay = useRef(lease);
  if (lease.active) lastStay.current = lease;
  const { isCurrent } = lastStay.current;
  const session = {
    accountId,
    token,
    request: apiRequest,
    onSessionExpired: notifySessionExpiredFromExternal,
  };
  const [state, page] = useController(
    () => createPromotionPage({ ...session, isCurrent }),
    [accountId, token, isCurrent],
  );
  return { state, page, isCurrent };
}

/** The member's own referral code, and who has registered with it. */
export function AndroidPersonalPromotionScreen({
  accountId,
  token,
  navigate,
}: AndroidPersonalPromotionScreenProps) {
  const styles = useRecordStyles();
  const { danger } = useAndroidSocialColors();
  const { state, page, isCurrent } = usePromotionPage(accountId, token);
  const { overview, invited, refreshing, message } = state;
  const profile = overview?.profile;
  const mediaKey = useOpaqueRenderKey(profile);
  const shown = useLease([accountId, token], { followsForeground: false });
  const goBack = () => navigate('account');
  useAndroidLocalBack('growth', true, goBack);
  const refresh = () => void page.refresh();

  return (
    <Screen androidCompact virtualized refreshing={refreshing} onRefresh={refresh}>
      <AndroidSubpageHeader title="我的推广" backLabel="返回我的" onBack={goBack} />
      <Text style={[styles.meta, layout.block]}>
        个人邀请注册不等同于社群推广员，不会自动获得佣金。好友只有新注册并明确同意记录邀请，才会计入邀请成果。
      </Text>
      {!overview && message === '' && (
        <Spoken style={layout.block}>
          <Text style={styles.body}>正在查询个人推广…</Text>
        </Spoken>
      )}
      {message !== '' && (
        <View style={[styles.spread, layout.block]}>
          <Spoken style={styles.wide}>
            <Text style={[styles.body, { color: danger }]}>{message}</Text>
          </Spoken>
          <View style={layout.retrySlot}>
            <AndroidPersonalAction label="重新查询" text="重试" disabled={refreshing} onPress={refresh} />
          </View>
        </View>
      )}
      {profile === null && (
        <View style={layout.block}>
          <Text style={styles.body}>
            尚未开通个人推广。开通只创建你自己的推广码，不会绑定他人或发生交易。
          </Text>
          <View style={layout.actions}>
            <AndroidPersonalAction
              label="开通我的推广"
              disabled={refreshing}
              onPress={() => void page.openProfile()}
            />
          </View>
        </View>
      )}
      {profile && (
        <AndroidPersonalReferralMedia
          key={mediaKey}
          profile={profile}
          isCurrent={shown.isCurrent}
          canStartExport={isCurrent}
          verify={() => page.verify(profile)}
        />
      )}
      {overview && (
        <Text style={[styles.name, layout.block]}>
          {`累计成功注册人数：${invited?.total ?? overview.invitedRegistrationCount ?? '暂不可查询'}`}
        </Text>
      )}
      {invited && <InvitedUsers invited={invited} busy={refreshing} onTurn={(to) => void page.turnTo(to)} />}
      <Text style={[styles.meta, layout.block, layout.centred]}>下拉可刷新记录</Text>
    </Screen>
  );
}
