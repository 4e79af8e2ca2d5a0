import { useScoped } from '../../core/currentness/useScoped';
import type { Navigate } from '../../navigation/routes';
import { openEarnings } from './openEarnings';
import { AndroidEarningsScreen, EARNINGS_HEADER } from './overview/AndroidEarningsScreen';
import { madeOrRefused, RefusedPage } from './RefusedPage';

export interface AndroidEarningsEntryProps {
  accountId: string;
  token: string;
  navigate: Navigate;
}

export function AndroidEarningsEntry({ accountId, token, navigate }: AndroidEarningsEntryProps) {
  const earnings = useScoped([accountId, token], () => madeOrRefused(() => openEarnings(accountId, token)));
  if (earnings instanceof Error) {
    return <RefusedPage {...EARNINGS_HEADER} onBack={() => navigate('account')} refusal={earnings} />;
  }
  return <AndroidEarningsScreen key={earnings.client.scopeKey} {...earnings} navigate={navigate} />;
}
