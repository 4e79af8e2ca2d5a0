/*
 * Lists, registers and switches off the push devices of the signed-in account. Each handler works
 * through world.pushDevices and answers with pushDeviceView.
 */
import { found } from '../answers';
import { refuse, routes } from '../route';
import { pushDeviceView } from '../world/pushDevices';

export const pushDeviceRoutes = routes({
  'GET /me/push-devices': ({ account }, world) => world.pushDevices.of(account.id).map(pushDeviceView),

  'POST /me/push-devices': ({ account, body }, world) => {
    const { platform, provider, token } = body;
    if (typeof platform !== 'string' || typeof provider !== 'string' || typeof token !== 'string') {
      throw refuse(400, 'VALIDATION_ERROR', '设备信息不完整');
    }
    return pushDeviceView(world.pushDevices.register({ userId: account.id, platform, provider, token }));
  },

  'DELETE /me/push-devices/{id}': ({ account, params }, world) => {
    // The search covers the caller's own devices, so another account's device id is answered as
    // not found.
    const own = world.pushDevices.of(account.id).find(({ id }) => id === params.id);
    const device = found(own, 'NOT_FOUND', '设备不存在');
    // The device is marked inactive and not removed.
    device.active = false;
    return pushDeviceView(device);
  },
});
