/*
 * Lets a signed-in member change the profile texts, the picture and the password. A picture takes
 * three steps: the first call stores an upload record and hands out a grant, the complete call
 * settles the record's scan, and the profile patch then accepts the public URL of an approved
 * record. The records live in avatars.uploads, which joins the three steps. Each handler finishes
 * its checks before it writes to the account, so a refused request leaves the account as it was.
 */
import { randomUUID } from 'node:crypto';

import { validRecoveryPassword } from '../../src/core/recoveryRules';
import { is } from '../../src/core/shape';
import { found } from '../answers';
import { refuse, routes } from '../route';
import { announcedPicture } from '../storage/announcedPicture';
import type { World } from '../world';
import { type Account, ownView, profileRevisionOf } from '../world/accounts';

const profileChange = is.record({
  nickname: is.optional(is.text(1, 64)),
  bio: is.optional(is.text(0, 500)),
  avatarUrl: is.optional(is.string),
});

/** What members change about themselves: texts, picture and password. */
export const profileRoutes = routes({
  'PATCH /auth/me': ({ account, body }, world) => {
    // The revision is read from the raw body because profileChange does not list it.
    const change = profileChange.require(body, () => refuse(400, 'VALIDATION_ERROR', '资料内容无效'));
    checkRevision(account, body.expectedProfileRevision);
    if (change.avatarUrl !== undefined && !mayWear(world, account, change.avatarUrl)) {
      throw refuse(400, 'VALIDATION_ERROR', '头像未通过安全检测');
    }
    return ownView(Object.assign(account, change));
  },

  'POST /me/avatar/uploads': ({ account, body }, { avatars, storage }) => {
    const picture = announcedPicture(body, {
      folder: `avatars/${account.id}`,
      endings: { 'image/jpeg': 'jpg', 'image/png': 'png', 'image/webp': 'webp' },
      maxBytes: 5 * 1024 * 1024,
    });
    const reference = randomUUID();
    // A null scan means that the complete call has not yet found the object in storage.
    avatars.uploads.set(reference, { accountId: account.id, objectKey: picture.objectKey, scan: null });
    return { reference, upload: storage.grant({ ...picture, isPublic: true }) };
  },

  'POST /me/avatar/uploads/complete': ({ account, body }, { avatars, later, storage }) => {
    // String turns an absent reference into a text that is no key here, so it ends as not found.
    // An upload of another account gets the same answer, which does not reveal that it exists.
    const named = avatars.uploads.get(String(body.reference));
    const upload = found(
      named?.accountId === account.id ? named : null,
      'UPLOAD_NOT_FOUND',
      '上传记录不存在',
    );
    const { objectKey } = upload;
    if (!storage.arrived(objectKey)) throw refuse(409, 'OBJECT_NOT_UPLOADED', '图片尚未上传');
    // The scan starts once. When scans are slow, the first call sets it running and gets the 425
    // below, as do repeats until the queued verdict replaces it. Otherwise it is approved at once,
    // and repeating the call gives the same URL.
    if (!upload.scan) {
      upload.scan = avatars.scansSlowly ? 'running' : 'approved';
      if (avatars.scansSlowly) later.add('avatar scan', (verdict) => (upload.scan = verdict));
    }
    if (upload.scan === 'running') throw refuse(425, 'OBJECT_SCAN_PENDING', '安全检测进行中');
    if (upload.scan === 'rejected') throw refuse(422, 'OBJECT_SCAN_REJECTED', '图片未通过安全检测');
    return { objectKey, avatarUrl: storage.publicUrl(objectKey) };
  },

  'POST /auth/password/setup': ({ account, body, token }, { sessions }) => {
    const { password, currentPassword } = body;
    // An account without a password may set its first one without naming a current one.
    if (account.password !== null && currentPassword !== account.password) {
      throw refuse(401, 'INVALID_CREDENTIALS', '当前密码不正确');
    }
    if (typeof password !== 'string' || !validRecoveryPassword(password)) {
      throw refuse(422, 'VALIDATION_ERROR', '密码不符合要求');
    }
    account.password = password;
    sessions.closeAllOf(account, token);
    return { configured: true, user: ownView(account) };
  },
});

/** A change that names no revision always wins. */
function checkRevision(account: Account, expected: unknown): void {
  if (expected === undefined || expected === profileRevisionOf(account)) return;
  // A text of 64 lowercase hex digits has the form of a revision and counts as outdated. Anything
  // else, null included, is a malformed request.
  throw typeof expected === 'string' && /^[0-9a-f]{64}$/.test(expected)
    ? refuse(409, 'PROFILE_VERSION_CONFLICT', '资料已在其他设备修改')
    : refuse(400, 'PROFILE_REVISION_INVALID', '资料版本无效');
}

/**
 * The picture already worn is accepted too, so a client may send its unchanged URL back even if no
 * upload stands behind it. The URL must match exactly.
 */
function mayWear({ avatars, storage }: World, account: Account, avatarUrl: string): boolean {
  const passed = [...avatars.uploads.values()].filter(
    ({ accountId, scan }) => accountId === account.id && scan === 'approved',
  );
  return [account.avatarUrl, ...passed.map(({ objectKey }) => storage.publicUrl(objectKey))].includes(
    avatarUrl,
  );
}
