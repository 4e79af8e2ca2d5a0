import { Text } from 'react-native';

import { PRODUCTION_WEB_ORIGIN } from '../../core/settings';
import type { Navigate } from '../../navigation/routes';
import { links } from '../../platform/links';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, Card, Header, Notice, Screen, SectionTitle } from '../../ui/widgets';

const openPolicy = () => void links.open(`${PRODUCTION_WEB_ORIGIN}/legal/privacy`).catch(() => undefined);

/** How the platform treats data, in short. The full texts open in the browser. */
export function PrivacyScreen({ navigate }: { navigate: Navigate }) {
  return (
    <Screen>
      <Header
        eyebrow="PRIVACY"
        title="隐私与用户协议"
        action={<Button title="返回" variant="light" onPress={() => navigate('settings')} />}
      />
      <Notice>Zentrova仅在登录、社群服务、交易履约、内容发布和安全风控所必需的范围处理数据。</Notice>
      <Statement title="权限与数据">
        相机、相册和通知权限仅在你主动使用对应功能时申请；拒绝非必要权限不影响浏览和已购买权益。
      </Statement>
      <Button title="查看完整隐私政策与用户协议" variant="light" onPress={openPolicy} />
      <Statement title="账户与安全">
        {
          '你可以在设置中心管理通知偏好并提交隐私或服务反馈。涉及账户数据的高风险处理统一通过 PC 官方站身份复核流程办理。'
        }
      </Statement>
      <Statement title="交易记录">
        订单、支付、退款、结算、税务与风控记录会按照法律、审计和争议处理要求保存，并受到访问控制与审计保护。
      </Statement>
      <Button title="提交隐私问题" onPress={() => navigate('feedback')} />
    </Screen>
  );
}

function Statement({ title, children }: { title: string; children: string }) {
  const styles = useRecordStyles();
  return (
    <>
      <SectionTitle>{title}</SectionTitle>
      <Card>
        <Text style={styles.body}>{children}</Text>
      </Card>
    </>
  );
}
