import { runtimeConfig } from '../../core/release/runtimeConfig';
import type { Navigate } from '../../navigation/routes';
import { DiamondAccountPanel } from './DiamondAccountPanel';
import type { DiamondAccountClient, FundingFixture } from './useDiamondAccountPanel';

export interface DiamondsProps {
  accountClient?: DiamondAccountClient;
  fundingFixture?: FundingFixture;
  navigate: Navigate;
}

export const DiamondsScreen = DiamondsAndroid;

/** The diamond page of an acceptance build. No route leads here. */
export function DiamondsAndroid({ accountClient, fundingFixture, navigate }: DiamondsProps) {
  const isPlay = runtimeConfig.androidDistribution === 'google_play';
  return (
    <DiamondAccountPanel
      client={accountClient}
      distribution={isPlay ? 'android_google_play' : 'android_domestic'}
      fixture={fundingFixture}
      navigate={navigate}
    />
  );
}
