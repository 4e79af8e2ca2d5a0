import { found } from '../answers';
import { refuse, routes } from '../route';

export const pushDeviceRoutes = routes({
  'POST /me/push-devices': ({ account, body }, world) => {
    const { platform, provider, token } = body;
    if (typeof platform !== 'string' || typeof provider !== 'string' || typeof token !== 'string') {
      throw refuse(400, 'VALIDATION_ERROR', '设备信息不完整');
    }
    const { token: _, ...device } = world.pushDevices.register({
      userId: account.id,
      platform,
      provider,
      token,
    });
    return device;
  },

  'DELETE /me/push-devices/{id}': ({ account, params }, world) => {
    const device = world.pushDevices.of(account.id).find(({ id }) => id === params.id);
    found(device, 'NOT_FOUND', '设备不存在').active = false;
  },
});
