import { useMemo } from 'react';

import { useReading } from '../../../../core/useReading';
import { AndroidDiamondScreen } from '../../../../wallet/account/AndroidDiamondScreen';
import { openDiamondAccount } from '../../../../wallet/account/openDiamondAccount';
import { openContractPayment } from '../../../../wallet/contract/openContractPayment';
import { openSandboxContract } from '../../../../wallet/contract/openSandboxContract';
import { DiamondsScreen } from '../../../../wallet/preview/DiamondsScreen';
import type { FundingFixture } from '../../../../wallet/preview/useDiamondAccountPanel';
import type { SceneInputs } from '../../iosScreen';

function useContractAccount({ accountId, token }: SceneInputs) {
  return useMemo(() => {
    const { client, native } = openDiamondAccount(accountId, token);
    return { client, native, contract: openSandboxContract(token) };
  }, [accountId, token]);
}

/** The diamond page with a contract in the place of its recharge client. */
export function DiamondContractBench(inputs: SceneInputs) {
  return (
    <AndroidDiamondScreen
      {...useContractAccount(inputs)}
      distribution="domestic"
      navigate={inputs.navigate}
    />
  );
}

/** The acceptance panel, with the sandbox as its fixture. */
export function DiamondFixtureBench(inputs: SceneInputs) {
  const { accountId, navigate } = inputs;
  const { client, native, contract } = useContractAccount(inputs);
  const accountClient = useMemo(() => ({ ...client, mode: 'fixture' as const }), [client]);
  const { value: fixture } = useReading<FundingFixture | undefined>([contract], {
    failure: () => '',
    read: async (signal) =>
      native && {
        mode: 'fixture',
        controller: openContractPayment({ accountId, contract, native, isCurrent: () => !signal.aborted }),
        offers: await contract.offers(),
        customEnabled: true,
        quoteCustom: contract.customQuote,
      },
  });
  return (
    <DiamondsScreen accountClient={accountClient} fundingFixture={fixture ?? undefined} navigate={navigate} />
  );
}
