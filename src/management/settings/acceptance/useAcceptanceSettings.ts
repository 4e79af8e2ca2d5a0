import { useCallback, useEffect, useState } from 'react';

import { apiRequest } from '../../../core/api';
import { isSafeInteger, recordOf } from '../../../core/json';
import {
  requireSandboxAcceptance,
  useOptionalFullSandboxAcceptance,
} from '../../../core/release/useOptionalFullSandboxAcceptance';
import { is } from '../../../core/shape';
import { textOf } from '../../../core/text';
import { buildAndroidMerchantDeliveryDeclaration } from '../../delivery/deliveryDeclaration';

interface Options {
  token: string;
  communityId: string;
  commerceFeaturesEnabled?: boolean;
  acceptanceSandbox?: boolean;
}

function fieldsIn(reply: unknown) {
  const { name, description, joinFeeMinor, merchantDeliveryIntent, membershipDays } = recordOf(reply);
  return {
    name: textOf(name),
    description: textOf(description),
    price: isSafeInteger(joinFeeMinor) ? String(joinFeeMinor / 100) : '',
    intent: is.oneOf(['online_virtual', 'offline_real_world']).read(merchantDeliveryIntent),
    days: isSafeInteger(membershipDays) ? String(membershipDays) : '',
  };
}

export function useAcceptanceSettings({
  token,
  communityId,
  commerceFeaturesEnabled,
  acceptanceSandbox,
}: Options) {
  const acceptance = useOptionalFullSandboxAcceptance();
  const [fields, setFields] = useState(() => fieldsIn(null));
  const loadCommunity = useCallback(
    () =>
      apiRequest(`/communities/${communityId}`, {}, token).then(
        (reply) => setFields(fieldsIn(reply)),
        () => {},
      ),
    [token, communityId],
  );
  useEffect(() => void loadCommunity(), [loadCommunity]);

  const priceMinor = Math.round(Number(fields.price) * 100);
  const sale =
    commerceFeaturesEnabled || acceptanceSandbox
      ? ({ priceMinor, subjectType: 'community', grantsInAppDigitalAccess: true } as const)
      : null;

  async function saveSettings(): Promise<string> {
    const { name, description, intent, days } = fields;
    const declaration =
      sale && buildAndroidMerchantDeliveryDeclaration({ ...sale, merchantDeliveryIntent: intent });
    if (acceptanceSandbox) {
      requireSandboxAcceptance(acceptance).simulateAction('收费社群设置与交付分类');
      return '收费社群设置已在本机沙箱模拟保存；未修改生产社群价格、权益或交易数据。';
    }
    const period = days ? { membershipDays: Number(days) } : { clearMembershipDays: true };
    const paid = commerceFeaturesEnabled && { joinFeeMinor: priceMinor, ...declaration, ...period };
    const body = JSON.stringify({ name, description, ...paid });
    await apiRequest(`/communities/${communityId}/settings`, { method: 'PATCH', body }, token);
    await loadCommunity();
    return paid
      ? '社群设置已保存；价格和有效期只影响后续加入规则'
      : '社群基础资料已保存；原有价格、有效期与交付设置保持不变';
  }

  const edit = (change: Partial<typeof fields>) => setFields((now) => ({ ...now, ...change }));
  return { fields, edit, sale, saveSettings };
}
