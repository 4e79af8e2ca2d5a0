import type { World } from '../../sandbox/world';
import { batchView } from '../../sandbox/world/videoLibrary';
import type { StagePlaces } from '../../scripts/stagePlaces';
import { keySlug } from '../../src/core/journal/keySpellings';
import { accountScopedKey } from '../../src/core/session/accountKeys';
import { PRODUCTION_API_BASE } from '../../src/core/settings';

const TITLE = '自己动手修旧书';
const PANEL = '素材库与批量视频准备';

/** The phone's record of the batch that brought the course its first videos. */
function storedBatch({ accounts, courses, videoLibrary }: World) {
  const { id, communityId } = courses.titled(TITLE);
  const receipt = batchView(videoLibrary.batches.find(({ items }) => items[0]?.lessonId)!);
  const files = receipt.items.map(({ lessonId, asset }) => ({
    uri: `file:///cache/${asset.id}.mp4`,
    fileName: asset.fileName,
    mimeType: 'video/mp4',
    byteSize: asset.fileSize,
    fingerprint: asset.id.replaceAll('-', ''),
    title: asset.title,
    lessonId,
  }));
  const value = { key: receipt.id, plan: { courseVersion: '1', files }, receipt, confirmed: true };
  const identity = JSON.stringify([PRODUCTION_API_BASE, accounts.lin.id, communityId, id]);
  const key = accountScopedKey(`ios_video_batch_${keySlug(identity)}`, accounts.lin.id);
  return { [key]: JSON.stringify({ identity, revision: 1, value }) };
}

export const places: StagePlaces = (world) => {
  const editor = { at: 'bench/courseEditor', id: world.courses.titled(TITLE).id, open: true };
  const picks = [{ name: '压平晾干.mp4', content: '一段录像' }];
  const choose = [PANEL, '选择多个本机视频', '选择目标课时 1'];
  const bind = [PANEL, '查看社群素材库', '选为待引用素材', '选择目标视频课时'];
  return {
    'videos-targets': { ...editor, picks, steps: choose, shows: '目标课时 1–3 / 3' },
    'videos-confirmation': {
      ...editor,
      picks,
      steps: [...choose, '收尾 · 1. 压平晾干', '检查视频与课时'],
      shows: '确认创建上传任务（暂不上传）',
    },
    'videos-transfer': {
      ...editor,
      stored: storedBatch(world),
      steps: [PANEL, '取消本批上传'],
      shows: '确认取消这批上传',
    },
    'videos-binding-targets': { ...editor, steps: bind, shows: '取消选择关联课时' },
    'videos-binding': {
      ...editor,
      steps: [...bind, '收尾 · 做一个函套', '核对目标与素材'],
      shows: '确认关联素材',
    },
  };
};
