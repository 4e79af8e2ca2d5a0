import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { afterAll } from 'vitest';

import { communityInviteQr } from '../src/growth/referral/poster/communityInviteQr';

const SIDE = 480;
const MODULE = 8;

/** A video of one grey frame with the text's QR code in its middle. */
function videoOf(text: string): Buffer {
  const modules = communityInviteQr(text);
  const margin = (SIDE - modules.length * MODULE) / 2;
  const moduleAt = (pixel: number) => Math.floor((pixel - margin) / MODULE);
  const brightness = Uint8Array.from({ length: SIDE * SIDE }, (_, at) =>
    modules[moduleAt(Math.floor(at / SIDE))]?.[moduleAt(at % SIDE)] ? 16 : 235,
  );
  const header = Buffer.from(`YUV4MPEG2 W${SIDE} H${SIDE} F10:1 Ip A1:1 C420jpeg\nFRAME\n`);
  return Buffer.concat([header, brightness, Buffer.alloc((SIDE * SIDE) / 2, 128)]);
}

/** Chromium's own fake camera. Give `flags` to `startPhone`, and say what it sees before it's switched on. */
export function fakeCamera() {
  const folder = mkdtempSync(path.join(tmpdir(), 'zentrova-camera-'));
  const file = path.join(folder, 'lens.y4m');
  const willSee = (text: string) => writeFileSync(file, videoOf(text));
  willSee('nothing yet');
  afterAll(() => rmSync(folder, { recursive: true }));
  return {
    flags: [
      '--use-fake-ui-for-media-stream',
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-video-capture=${file}`,
    ],
    willSee,
  };
}
