import { nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { type ClientContext, scopedRequest } from '../../../core/request/scopedRequest';
import { holdsActively, requireRight } from '../../../core/session/requireRight';
import { type AndroidMerchantJourney, merchantProfilePath, readAndroidMerchantJourney } from './merchantJourney';

export const NOT_AUTHORIZED = '未获得商户办理授权，请联系管理员或社群主';

interface OnboardingReadPorts extends ClientContext {
  accountId: string;
  communityId: string;
}

export function createAndroidMerchantOnboardingReadClient(ports: OnboardingReadPorts) {
  const communityId = nativeEntityId(ports.communityId);
  function check(signal?: AbortSignal): void {
    if (!ports.accountId || !ports.token || !ports.isCurrent() || signal?.aborted) {
      throw new NonpaymentInputError('账号或社群已变化，请重新打开商户办理页面');
    }
  }
  const send = scopedRequest(
    { ...ports, check, failureFirst: true },
    { method: 'GET', retryCount: 0, cache: 'no-store', suppressSessionExpiry: true },
  );
  const refusal = () => new NonpaymentInputError(NOT_AUTHORIZED);

  async function read(signal?: AbortSignal): Promise<AndroidMerchantJourney> {
    const proveRight = () => requireRight(send, ports, holdsActively('merchant.open'), refusal, { signal });
    await proveRight();
    const reply = await send(`${merchantProfilePath(communityId)}/onboarding-journey`, { signal });
    const journey = readAndroidMerchantJourney(reply, communityId);
    await proveRight();
    return journey;
  }

  let running: { signal?: AbortSignal; journey: Promise<AndroidMerchantJourney> } | null = null;

  return {
    /** Callers share a load that is still under way. */
    load(signal?: AbortSignal): Promise<AndroidMerchantJourney> {
      if (running && !running.signal?.aborted) return running.journey;
      const journey: Promise<AndroidMerchantJourney> = read(signal).finally(() => {
        if (running?.journey === journey) running = null;
      });
      running = { signal, journey };
      return journey;
    },
  };
}
