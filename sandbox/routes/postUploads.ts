/*
 * Takes the attachments of posts through two calls. The first checks the file's details and the
 * member's rights, records a pending upload and returns a storage grant; the client then sends the
 * bytes to the storage. The second call confirms that the object arrived, waits for the check and
 * sets the final status. Both work on the same record in world.postUploads.
 */
import { randomUUID } from 'node:crypto';

import { isSafeInteger } from '../../src/core/json';
import { isFilledText } from '../../src/core/text';
import { found } from '../answers';
import { refuse, routes } from '../route';
import { membershipOf } from '../world/communities';
import { type PostUpload, postUploadView } from '../world/postUploads';
import { communityOf } from './communities';
import { verdictOn } from './courseUploads';

/** Any one of these lets a member upload. The poster of an activity is a public attachment too. */
const UPLOADERS = {
  preview: ['content.publish', 'content.manage', 'activity.create', 'activity.manage'],
  paid: ['content.manage'],
};

/** The files of posts go straight to the storage; the server grants that before and checks it after. */
export const postUploadRoutes = routes({
  'POST /communities/{id}/attachments/init': ({ account, params, body }, world) => {
    const community = communityOf(world, params.id);
    const { fileName, mimeType, byteSize, visibility = 'preview' } = body;
    // The size runs from 1 byte to 50 MiB, which is 52,428,800 bytes; an empty file is refused.
    const isFile =
      isFilledText(fileName) && isFilledText(mimeType) && isSafeInteger(byteSize, 1, 50 * 2 ** 20);
    if (!isFile || (visibility !== 'preview' && visibility !== 'paid')) {
      throw refuse(400, 'VALIDATION_ERROR', '附件资料无效');
    }
    // Someone who is not a member has no capabilities here and so ends at the 403 below.
    const { capabilities = [] } = membershipOf(community, account.id) ?? {};
    if (!UPLOADERS[visibility].some((one) => capabilities.includes(one))) {
      throw refuse(403, 'PERMISSION_DENIED', '没有上传权限');
    }

    const id = randomUUID();
    const isPublic = visibility === 'preview';
    // Public and paid files get separate folders, and the paid ones are also divided by uploader.
    // The random id keeps two files of the same name apart.
    const folder = isPublic
      ? `communities/${community.id}/content`
      : `paid-content/${community.id}/${account.id}`;
    // JPEG files end in "jpg" whatever their name says. Others take the part after the last dot in
    // lower case, so "Plan.PDF" gives "pdf"; a name without a dot is used whole.
    const extension = mimeType === 'image/jpeg' ? 'jpg' : fileName.split('.').at(-1)!.toLowerCase();
    // Record and grant share these values, so the key looked up on completion is the one that was
    // granted.
    const announced = { objectKey: `${folder}/${id}.${extension}`, mimeType, byteSize };
    const owner = { communityId: community.id, ownerId: account.id };
    const upload: PostUpload = { id, ...owner, visibility, fileName, ...announced, status: 'pending' };
    world.postUploads.push(upload);
    return {
      attachment: postUploadView(world, upload),
      upload: world.storage.grant({ ...announced, isPublic }),
    };
  },

  'POST /attachments/{id}/complete': ({ account, params }, world) => {
    // Only the uploader can complete a file; for others it is not found.
    const own = world.postUploads.find(({ id, ownerId }) => id === params.id && ownerId === account.id);
    const upload = found(own, 'ATTACHMENT_NOT_FOUND', '附件不存在');
    if (!world.storage.arrived(upload.objectKey)) throw refuse(409, 'OBJECT_MISSING', '文件尚未上传完成');
    // Set on the first call and kept by later ones, so polling does not push the check back. A
    // name with 慢 in it waits a second: first asked at 5,000 ms, it is ready at 6,000. Other files
    // pass at once.
    upload.checkedAt ??= world.now() + (upload.fileName.includes('慢') ? 1000 : 0);
    if (world.now() < upload.checkedAt) throw refuse(425, 'OBJECT_SCAN_PENDING', '安全检测进行中');
    upload.status = verdictOn(upload);
    return postUploadView(world, upload);
  },
});
