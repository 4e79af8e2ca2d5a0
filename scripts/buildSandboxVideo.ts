// Films the sandbox's video in the tests' browser: `npx tsx scripts/buildSandboxVideo.ts`.
import { writeFileSync } from 'node:fs';

import { launchBrowser } from '../journeys/browser';
import { VIDEO_FILE } from '../sandbox/video/sunrise';

/** Runs in the page. It's a text, since the compiler would put calls of its own helpers into a function. */
const FILM = `(async () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 480, height: 270 });
  const pen = canvas.getContext('2d');
  function draw(progress) {
    pen.fillStyle = 'color-mix(in srgb, #F7D9B5 ' + Math.round(25 + progress * 75) + '%, #1E2A4A)';
    pen.fillRect(0, 0, 480, 270);
    pen.fillStyle = '#F08A4B';
    pen.beginPath();
    pen.arc(220 + progress * 80, 170 - progress * 110, 28, 0, 2 * Math.PI);
    pen.fill();
    ['#C98A86', '#7E6A86', '#3D4468'].forEach((colour, ridge) => {
      pen.fillStyle = colour;
      pen.beginPath();
      pen.moveTo(0, 270);
      for (let x = 0; x <= 480; x += 40) pen.lineTo(x, 155 + ridge * 38 + Math.sin(x * (ridge + 2)) * 16);
      pen.lineTo(480, 270);
      pen.fill();
    });
  }
  draw(0);
  const options = { mimeType: 'video/mp4;codecs=vp9', videoBitsPerSecond: 90000 };
  const recorder = new MediaRecorder(canvas.captureStream(), options);
  const recorded = new Promise((resolve) => (recorder.ondataavailable = ({ data }) => resolve(data)));
  recorder.start();
  for (let frame = 0; frame <= 120; frame += 1) {
    draw(frame / 120);
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  recorder.stop();
  return [...new Uint8Array(await (await recorded).arrayBuffer())];
})()`;

/**
 * FILM is an expression that yields a promise, so evaluate waits until the recorder has handed
 * over its data. The 121 frames, 0 to 120, are at least 50 ms apart, which makes a run take a
 * little over six seconds.
 */
async function film(): Promise<void> {
  const browser = await launchBrowser([]);
  const page = await browser.newPage();
  // The page returns the film as a list of numbers, one for each byte, and here they are packed
  // into bytes again. Written as they come, they would not make a video file.
  writeFileSync(VIDEO_FILE, Uint8Array.from(await page.evaluate<number[]>(FILM)));
  await browser.close();
}

// Filming starts as soon as this module is loaded, imported or run, and replaces VIDEO_FILE.
void film();
