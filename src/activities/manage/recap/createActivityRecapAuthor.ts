import { isDateTime } from '../../../core/dateTime';
import { nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { STATUS_LABELS } from '../../../core/messages/statusLabels';
import { type ClientContext, scopedFreshRequest } from '../../../core/request/scopedRequest';
import { serverNow } from '../../../core/serverClock';
import { holds, requireRight, type Right } from '../../../core/session/requireRight';
import { type Checked, is } from '../../../core/shape';
import type { Http } from '../../../platform/ports';
import { isOnPhone } from '../../../publishing/attachments/attachmentFileRules';
import { readManagedRecap, type RecapForm, recapPayload, unreadableRecap } from './recapPayload';
import { type RecapAsset, uploadRecapImage } from './uploadRecapImage';

export interface RecapAuthorOptions extends ClientContext {
  accountId: string;
  communityId: string;
  activityId: string;
  fetchFile?: Http['fetch'];
}

const activityOf = (activityId: string, communityId: string) =>
  is.record({
    id: is.equal(activityId),
    communityId: is.equal(communityId),
    title: is.string,
    status: is.keyOf(STATUS_LABELS.activity),
    endsAt: isDateTime,
  });

export interface RecapLoad {
  activity: Checked<typeof activityOf>;
  recap: RecapForm | null;
  /** The recap as text. A save goes ahead only while the server still has this one. */
  baseline: string;
  canPublish: boolean;
}

const mayManage: Right = (access) => access.isActive && holds('activity.manage')(access);

/** Reads and writes the recap of one activity. Nothing is kept on the phone: a reload shows how a save ended. */
export function createActivityRecapAuthor(options: RecapAuthorOptions) {
  const { token, fetchFile, isCurrent } = options;
  const activityId = nativeEntityId(options.activityId);
  const communityId = nativeEntityId(options.communityId);
  const path = `/activities/${activityId}`;
  const send = scopedFreshRequest(options);
  let isBusy = false;

  async function whileBusy<T>(operation: () => Promise<T>): Promise<T> {
    isBusy = true;
    try {
      return await operation();
    } finally {
      isBusy = false;
    }
  }

  async function load(): Promise<RecapLoad> {
    const refusal = () => new NonpaymentInputError('未获得活动管理授权，请联系管理员或社群主');
    await requireRight(send, options, mayManage, refusal);
    const activity = activityOf(activityId, communityId).require(
      await send(`${path}/manage`),
      unreadableRecap,
    );
    const recap = readManagedRecap(await send(`${path}/recap/manage`), activityId, token);
    const { status, endsAt } = activity;
    const hasHappened = Date.parse(endsAt) <= serverNow() || status === 'ongoing' || status === 'completed';
    const canPublish = status !== 'cancelled' && hasHappened;
    return { activity, recap, baseline: JSON.stringify(recap), canPublish };
  }

  async function uploadImage(asset: RecapAsset) {
    if (isBusy || !fetchFile || !isOnPhone(asset.uri)) throw new NonpaymentInputError('请选择本机相册图片');
    return whileBusy(async () => {
      await load();
      return uploadRecapImage(asset, { communityId, token, send, fetchFile, isCurrent });
    });
  }

  async function save(baseline: string, form: RecapForm): Promise<RecapLoad> {
    if (isBusy) throw new NonpaymentInputError('回顾正在保存，请勿重复提交');
    const body = JSON.stringify(recapPayload(form, token));
    const requireSaved = (recap: RecapForm | null) => {
      if (recap && JSON.stringify(recapPayload(recap, token)) === body) return;
      throw new NonpaymentInputError('回顾保存结果尚未确认，请重新核对');
    };

    return whileBusy(async () => {
      const fresh = await load();
      if (fresh.baseline !== baseline) {
        throw new NonpaymentInputError('回顾已发生变化，输入已保留，请重新核对后保存');
      }
      if (fresh.activity.status === 'cancelled' || (form.status === 'published' && !fresh.canPublish)) {
        throw new NonpaymentInputError('当前活动状态不允许发布回顾');
      }
      requireSaved(readManagedRecap(await send(`${path}/recap`, { method: 'PUT', body }), activityId, token));
      const again = await load();
      requireSaved(again.recap);
      return again;
    });
  }

  return { load, uploadImage, save };
}
