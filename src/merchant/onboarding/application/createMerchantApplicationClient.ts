import { isStorageId, nativeEntityId } from '../../../core/ids';
import { exclusive } from '../../../core/journal/exclusive';
import { isOneOf, type JsonRecord, recordOf } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { androidBusinessEntryReleaseConfig } from '../../../core/release/flags';
import { publishApiOrigin } from '../../../core/session/publishStorage';
import { holdsActively, requireRight } from '../../../core/session/requireRight';
import { createMerchantRequests } from '../../createMerchantRequests';
import type { MerchantApplicationPorts } from '../../files/merchantApplicationPorts';
import type { PickedMerchantMaterial } from '../../files/merchantMaterial';
import type { MerchantScope } from '../../merchantScope';
import { merchantProfilePath } from '../journey/merchantJourney';
import {
  type MerchantApplicationSnapshot,
  readApplicationSnapshot,
  sentApplication,
} from './applicationSnapshot';
import {
  authorize,
  bodyOf,
  isReceiptOf,
  requestOf,
  requiredActions,
  requireSubmittable,
} from './applicationWrites';
import { demand } from './fieldRules';
import { materialGrantBody, readMaterialGrant } from './materialGrant';
import type { MerchantApplicationDraft } from './merchantApplicationDraft';
import { merchantAuthorizationUrl } from './merchantAuthorizationUrl';
import {
  createPendingRecord,
  type MerchantWriteAction,
  type PendingWrite,
  plainRefusalOf,
  UNCONFIRMED,
  WRITE_ACTIONS,
} from './pendingRecord';

export const androidMerchantApplicationWritesEnabled = androidBusinessEntryReleaseConfig.merchantApplication;

export type MerchantApplicationClient = ReturnType<typeof createMerchantApplicationClient>;

/** The state of the server that the owner had before them. */
type Reviewed = Pick<MerchantApplicationSnapshot, 'baseline'>;

/** Unlike the merchant's other clients, this one takes an account id that is no UUID. */
function scopeOf({ accountId, ...ports }: MerchantApplicationPorts): MerchantScope {
  const communityId = nativeEntityId(ports.communityId);
  const origin = publishApiOrigin(ports.apiUrl);
  demand(isStorageId(accountId), '账号信息无效');
  return { accountId, communityId, origin, scopeText: `${origin}:${accountId}:${communityId}` };
}

/** Each operation reads right and state anew, and acts only on the state that was reviewed. */
export function createMerchantApplicationClient(ports: MerchantApplicationPorts) {
  const { storage, enabled = androidMerchantApplicationWritesEnabled } = ports;
  const scope = scopeOf(ports);
  const base = merchantProfilePath(scope.communityId);
  const record = createPendingRecord(storage, scope);
  const right = holdsActively('merchant.open');
  const { send, check, requireAccess } = createMerchantRequests(ports, {
    stale: refusal('账号或页面已变化，请回原账号核对办理进度'),
    denied: refusal('未获得授权，请联系管理员或社群主'),
    right,
  });

  function gate(signal: AbortSignal): void {
    check(signal);
    demand(enabled, '本版本暂不提交商户资料；可填写核对，实际办理开放后再提交');
  }

  const alone = <T>(operation: () => Promise<T>) =>
    exclusive(
      { storage, space: 'merchant application', key: scope.scopeText },
      refusal('正在办理，请勿重复操作'),
      operation,
    );

  async function loadRaw(signal: AbortSignal) {
    await requireAccess(signal);
    const reply = await send(`${base}/onboarding-journey`, { signal });
    const access = await requireRight(send, scope, right, refusal('当前商户办理权限已变化，请重新进入'), {
      signal,
    });
    return { reply, fresh: readApplicationSnapshot(reply, scope.communityId, access) };
  }

  /** The record goes with a matching receipt, with a plain refusal, and when nothing was sent. */
  async function sendOnce(write: PendingWrite, body: JsonRecord | null, signal: AbortSignal) {
    const { path, ...options } = requestOf(write, body);
    await record.write(write);
    let hasLeft = false;
    try {
      gate(signal);
      hasLeft = true;
      const receipt = await send(base + path, { ...options, signal });
      demand(isReceiptOf(write, scope.communityId, receipt), UNCONFIRMED);
      await record.remove();
    } catch (failure) {
      const refused = plainRefusalOf(failure);
      if (!hasLeft || refused) await record.remove();
      throw new NonpaymentInputError(refused ?? UNCONFIRMED);
    }
  }

  return {
    async load(signal: AbortSignal) {
      const pending = await record.readPending();
      const { fresh } = await loadRaw(signal);
      return {
        ...fresh,
        pending: pending && { action: pending.action, applicationNo: pending.applicationNo },
      };
    },

    async execute(
      action: MerchantWriteAction,
      reviewed: Reviewed,
      draft: MerchantApplicationDraft,
      confirmed: boolean,
      signal: AbortSignal,
    ): Promise<MerchantApplicationSnapshot> {
      gate(signal);
      demand(confirmed && isOneOf(WRITE_ACTIONS, action), '请先核对本次操作并明确确认');
      const body = bodyOf(action, draft);
      return alone(async () => {
        demand(!(await record.readPending()), '上次操作结果尚未确认，请先查询原申请；不会重复提交');
        const { fresh } = await loadRaw(signal);
        authorize(fresh, requiredActions[action]);
        demand(fresh.baseline === reviewed.baseline, '申请已更新，请重新读取并核对后再确认');
        requireSubmittable(action, fresh);
        gate(signal);
        const { applicationNo, revision } = fresh;
        await sendOnce({ action, key: ports.uuid(), applicationNo, revision }, body, signal);
        try {
          return (await loadRaw(signal)).fresh;
        } catch (failure) {
          throw new NonpaymentInputError(plainRefusalOf(failure) ?? UNCONFIRMED);
        }
      });
    },

    async authorizeInWechat(reviewed: Reviewed, confirmed: boolean, signal: AbortSignal): Promise<void> {
      gate(signal);
      demand(confirmed, '请先确认由负责人本人前往微信授权');
      return alone(async () => {
        const { reply, fresh } = await loadRaw(signal);
        authorize(fresh, 'open_provider_authorization');
        demand(
          fresh.baseline === reviewed.baseline &&
            fresh.journey.application?.status === 'authorization_required',
          '授权状态已变化，请重新核对',
        );
        const url = merchantAuthorizationUrl(recordOf(sentApplication(reply)).authorizationUrl);
        gate(signal);
        await ports.openUrl(url);
      });
    },

    /** Needs no record: the reference that it answers counts only once a save has sent it. */
    async upload(
      material: PickedMerchantMaterial,
      reviewed: Reviewed,
      confirmed: boolean,
      signal: AbortSignal,
    ): Promise<string> {
      gate(signal);
      demand(confirmed, '请先确认上传本次选中的安全材料');
      const body = JSON.stringify(materialGrantBody(material));
      return alone(async () => {
        demand(!(await record.readPending()), '上次办理结果未确认，暂不上传新材料');
        const { fresh } = await loadRaw(signal);
        authorize(fresh, 'save_provider_application');
        demand(fresh.baseline === reviewed.baseline, '申请已更新，请重新核对后上传');
        gate(signal);
        const reply = await send(`${base}/documents/init`, { method: 'POST', body, signal });
        const { reference, url, headers } = readMaterialGrant(reply, scope);
        gate(signal);
        await ports.transfer(material, url, headers, signal);
        check(signal);
        return reference;
      });
    },
  };
}
