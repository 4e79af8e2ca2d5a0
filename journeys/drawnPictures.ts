import type { Page } from 'playwright-core';

/** Real pictures for a picker, each of another colour. */
export async function drawnPictures(page: Page, count: number) {
  const addresses = await page.evaluate(
    (length) =>
      Array.from({ length }, (_, n) => {
        const canvas = Object.assign(document.createElement('canvas'), { width: 1200, height: 900 });
        const pen = canvas.getContext('2d')!;
        pen.fillStyle = `hsl(${n * 40} 45% 60%)`;
        pen.fillRect(0, 0, canvas.width, canvas.height);
        return canvas.toDataURL();
      }),
    count,
  );
  return addresses.map((address, n) => ({
    name: `照片${n + 1}.png`,
    content: Buffer.from(address.split(',')[1]!, 'base64'),
  }));
}
