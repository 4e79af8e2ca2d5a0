import { readFileSync } from 'node:fs';
import path from 'node:path';

import { PLAYER_KIT_BASE } from '../../src/courses/preview/player/playerKit';
import { openRoutes, refuse, Reply, under } from '../route';
import { objectReply } from '../storage/objectReply';
import { sunrise } from '../video/sunrise';

const STAND_IN = path.join(import.meta.dirname, '../video/standInPlayer.js');

/** The video service's player. At its address stands one of our own, which plays the file as it was uploaded. */
export const playerRoutes = under(
  PLAYER_KIT_BASE,
  openRoutes({
    'GET /aliplayer-min.js': () =>
      new Reply(200, readFileSync(STAND_IN, 'utf8'), { 'content-type': 'text/javascript; charset=utf-8' }),

    'GET /sandbox-videos/{videoId}': ({ params, query, headers }, world) => {
      if (!world.playPermits.opens(query.playAuth ?? '', params.videoId)) {
        throw refuse(403, 'InvalidPlayAuth', 'The credential is for another video, or has expired.');
      }
      const upload = world.courseUploads.videos.find(({ videoId }) => videoId === params.videoId);
      // Nobody has uploaded the videos that the world begins with.
      return objectReply((upload && world.storage.arrived(upload.objectKey)) ?? sunrise(), headers.range);
    },
  }),
);
