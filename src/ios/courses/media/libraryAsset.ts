/*
 * Checks what the server says about library videos before the panel uses it. A page is accepted as
 * a whole or not at all: one bad item, a repeated id or a different page number makes reading
 * throw.
 */
import { haveDistinctIds } from '../../../core/areDistinct';
import { isUuidText } from '../../../core/ids';
import { type JsonRecord, recordOf } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import { isDuration, VIDEO_STATUS_LABELS } from '../../../courses/videos/library/videoAsset';

export const LIBRARY_PAGE_SIZE = 20;

export const libraryAssetFields = {
  id: isUuidText,
  title: is.string,
  fileName: is.string,
  fileSize: is.integer(0),
  durationSeconds: isDuration,
  revision: is.integer(0),
  status: is.keyOf(VIDEO_STATUS_LABELS),
};
const libraryAsset = is.record(libraryAssetFields);

/** A video of the community's library. Its other fields stay unchecked: a batch reads some of them. */
export type LibraryAsset = Checked<typeof libraryAsset> & JsonRecord;

/**
 * The checked fields are spread last, so they win over the raw ones, while unchecked fields are
 * carried along.
 */
export const readLibraryAsset = (asset: unknown): LibraryAsset => ({
  ...recordOf(asset),
  ...libraryAsset.require(asset, () => new Error('素材信息无法确认，请重新读取')),
});

/**
 * Built for the page asked for, so a reply for page 3 is refused when page 2 was wanted. An empty
 * list is valid; more than 20 items are not.
 */
const libraryPage = (page: number) =>
  is.record({
    page: is.equal(page),
    pageSize: is.equal(LIBRARY_PAGE_SIZE),
    hasMore: is.boolean,
    items: is
      .list(is.readBy(readLibraryAsset), 0, LIBRARY_PAGE_SIZE)
      .where(haveDistinctIds, () => new Error('素材分页含重复记录，请重新读取')),
  });

/** The library tells no total, only whether another page follows. */
export type VideoLibraryPage = Checked<typeof libraryPage>;

export const readLibraryPage = (reply: unknown, page: number): VideoLibraryPage =>
  libraryPage(page).require(reply, () => new Error('素材分页结果不完整，请重新读取'));
