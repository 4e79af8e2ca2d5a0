import { checkedAfter } from '../../../core/currentness/checkedAfter';
import { ensure } from '../../../core/ensure';
import { recordOf } from '../../../core/json';
import { shutFlag } from '../../../core/release/shutFlag';
import type { Send } from '../../../core/request/scopedRequest';
import { serverNow } from '../../../core/serverClock';
import { holds, requireRight } from '../../../core/session/requireRight';
import { textOf } from '../../../core/text';
import type { BusinessActionSlot } from '../businessActionStorage';
import { createManagedMutation, type ManagedMutationPorts } from './createManagedMutation';
import { growthRecordReads, object } from './growthRecordReads';
import { type ManagedClient, type ManagedPorts, NO_RECEIPT, NOT_OPEN, SCOPE_CHANGED } from './managedDraft';
import { type ManagedOperation, managedPlans } from './managedPlans';
import { redemptionManagementOperation, type RedemptionProtocol } from './redemptionManagementOperation';

export const growthManagementEnabled = shutFlag('growthManagementEnabled');
export const iosRedemptionOperationV1Enabled = shutFlag('iosRedemptionOperationV1Enabled');

export interface GrowthManagementOptions
  extends Omit<ManagedPorts, 'authorize' | 'prepare'>, BusinessActionSlot {
  communityId: string;
  operation: ManagedOperation;
  protocol?: RedemptionProtocol;
}

/** Without the operation protocol, codes are only drafted. */
function draftsOnly(mutation: ManagedClient): ManagedClient {
  const refuse = () => Promise.reject(new Error(NOT_OPEN));
  async function recover() {
    ensure(!(await mutation.read())?.pending, NO_RECEIPT);
    return null;
  }
  return { ...mutation, preview: refuse, submit: refuse, recover };
}

/** The client of one operation of an owner in one community. */
export function growthManagement(options: GrowthManagementOptions) {
  const { accountId, communityId, operation, protocol } = options;
  const check = () => ensure(options.current(), SCOPE_CHANGED);
  const request: Send = async (path, init) => {
    check();
    return checkedAfter(check)(options.request(path, init));
  };
  const reads = growthRecordReads(request, communityId);

  async function authorize(): Promise<void> {
    const user = recordOf(await request('/auth/me'));
    await requireRight(
      request,
      options,
      (access) => user.id === accountId && holds('growth.manage')(access),
      () => new Error('当前账号没有此社群管理权限'),
    );
  }

  const ports: ManagedMutationPorts = {
    ...options,
    request,
    authorize,
    prepare: (fields) => managedPlans[operation](reads, fields),
    lookup: async (_, id) => (await reads.event(id)) ?? null,
    receipt({ originalId }, reply) {
      ensure(object(reply).id === originalId && originalId, '原操作回执未能确认，请查询原记录');
      return originalId;
    },
    confirmed: ({ expected }, id, record) =>
      record !== null &&
      Object.entries({ ...expected, id }).every(([name, value]) => object(record)[name] === value),
  };

  function engine(): ManagedClient {
    const legacy = createManagedMutation(ports);
    if (operation === 'review') return legacy;
    if (!protocol) return draftsOnly(legacy);
    return redemptionManagementOperation({ ...ports, communityId, operation, legacy, protocol });
  }

  /** The text to share. Nowhere else do whole codes leave the client. */
  async function distribution(batchId: string, codeIds: readonly string[]): Promise<string> {
    ensure(options.enabled(), '兑换码分发尚未开放');
    await authorize();
    const batch = await reads.batch(batchId);
    ensure(batch && codeIds.length > 0, '请选择当前批次的未使用兑换码');
    const now = serverNow();
    ensure(
      Date.parse(textOf(batch.validFrom)) <= now && now < Date.parse(textOf(batch.validUntil)),
      '当前批次不在可使用时间内',
    );
    const active = await reads.activeCodes(batchId);
    const codes = codeIds.map((codeId) => {
      const code = active.find(({ id }) => id === codeId)?.code;
      ensure(typeof code === 'string', '所选兑换码状态已变化，请重新核对');
      return code;
    });
    return [textOf(batch.targetTitle), ...codes, '请勿公开传播兑换码。'].join('\n');
  }

  return { ...engine(), distribution };
}
