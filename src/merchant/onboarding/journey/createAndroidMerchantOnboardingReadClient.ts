import { nativeEntityId } from '../../../core/ids';
import { refusal } from '../../../core/messages/inputErrors';
import { holdsActively } from '../../../core/session/requireRight';
import { createMerchantRequests, type MerchantRequestPorts } from '../../createMerchantRequests';
import {
  type AndroidMerchantJourney,
  merchantProfilePath,
  readAndroidMerchantJourney,
} from './merchantJourney';

export const NOT_AUTHORIZED = '未获得商户办理授权，请联系管理员或社群主';

export function createAndroidMerchantOnboardingReadClient(ports: MerchantRequestPorts) {
  const communityId = nativeEntityId(ports.communityId);
  const { send, bracketed } = createMerchantRequests(
    { ...ports, isCurrent: () => ports.accountId !== '' && ports.isCurrent() },
    {
      stale: refusal('账号或社群已变化，请重新打开商户办理页面'),
      denied: refusal(NOT_AUTHORIZED),
      right: holdsActively('merchant.open'),
    },
  );

  const read = (signal?: AbortSignal) =>
    bracketed(signal, async () => {
      const reply = await send(`${merchantProfilePath(communityId)}/onboarding-journey`, { signal });
      return readAndroidMerchantJourney(reply, communityId);
    });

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
