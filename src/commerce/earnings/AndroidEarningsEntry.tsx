import type { Navigate } from '../../navigation/routes';
import { Button, Header, Notice, Screen } from '../../ui/widgets';

export interface AndroidEarningsEntryProps {
  accountId: string;
  token: string;
  navigate: Navigate;
}

export function AndroidEarningsEntry({ navigate }: AndroidEarningsEntryProps) {
  return (
    <Screen>
      <Header title="收益与提现" />
      <Notice>这个页面还没有建好。</Notice>
      <Button title="返回" variant="light" onPress={() => navigate('account')} />
    </Screen>
  );
}
