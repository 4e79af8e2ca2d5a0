/*
 * Joins the pictures of several places into one image: the strips become HTML in two columns, each
 * picture embedded as a data URL, and the browser photographs the page. The caller's page is left
 * resized and filled.
 */
import type { Page } from 'playwright-core';

export interface Strip {
  name: string;
  pictures: Buffer[];
}

export const STRIPS_ON_A_SHEET = 8;

const STYLE = `
  body { margin: 0; display: grid; grid-template-columns: 1fr 1fr; gap: 0 12px; background: #789 }
  h2 { margin: 0; font: bold 15px/20px sans-serif; color: #fff }
  img { height: 444px; margin-right: 2px; vertical-align: top }`;

const drawStrip = ({ name, pictures }: Strip) =>
  `<div><h2>${name}</h2>${pictures.map((png) => `<img src="data:image/png;base64,${png.toString('base64')}">`).join('')}</div>`;

/** Lays the places' pictures side by side, in an empty page, and saves them as one. */
export async function saveContactSheet(page: Page, strips: Strip[], file: string): Promise<void> {
  // The height fits one row, a 20 px heading over a 444 px picture; fullPage extends the
  // screenshot to further rows.
  await page.setViewportSize({ width: 2024, height: 464 });
  await page.setContent(`<!doctype html><style>${STYLE}</style>${strips.map(drawStrip).join('')}`);
  await page.screenshot({ path: file, fullPage: true, scale: 'css' });
}
