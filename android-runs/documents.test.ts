import { expect } from 'vitest';

import { createSandbox } from '../sandbox/sandbox';
import { createRoute } from '../src/navigation/routes';
import { READY, type ViewerOrder } from '../src/platform/pdf/viewerOrders';
import { type Phone, test } from './phone';

const FOLDER = 'content://documents/tree/invoices/';
const PAGE = { width: 1086, height: 1536, image: 'iVBORw0KGgoA' };

function sandboxWithInvoice() {
  const sandbox = createSandbox();
  const { accounts, invoices } = sandbox.world;
  const { id } = invoices.all.find(({ applicantUserId }) => applicantUserId === accounts.chen.id)!;
  return { sandbox, as: accounts.chen, id };
}

async function saveInvoice(phone: Phone, button: string): Promise<void> {
  await phone.open(createRoute('orders', 'after-sales:invoices'));
  await phone.press(button);
  await phone.press('PDF');
}

test("an invoice is saved with the server's bytes, and the viewer's copy doesn't stay", async ({ start }) => {
  const { id, ...member } = sandboxWithInvoice();
  const phone = start({ ...member, folder: FOLDER });
  await saveInvoice(phone, '保存并用本机应用查看');
  await phone.find(/^原票已保存，并交由本机应用打开/);

  const name = `ztv-invoice-${id}.pdf`;
  const original = await member.sandbox.world.storage.arrived(`tax-invoices/drawn/${id}.pdf`)!.read();
  const saved = [...phone.disk.files].filter(([uri]) => uri.endsWith(name));
  expect(saved).toEqual([[FOLDER + name, Buffer.from(original)]]);
  expect(phone.asked).toEqual([`share file:///data/cache/${name}`]);
});

test('an export is saved as the text that a spreadsheet reads', async ({ start }) => {
  const phone = start({ folder: FOLDER });
  await phone.open(createRoute('manageActivities', phone.sandbox.world.communities.reading.id));
  for (const step of [/^管理活动 冬日旧书市集/, '报名名单', '导出报名资料', '确认导出'])
    await phone.press(step);
  await phone.find(/已保存/);
  const [saved] = [...phone.disk.files].flatMap(([uri, bytes]) => (uri.startsWith(FOLDER) ? [bytes] : []));
  expect(Buffer.from(saved!).toString()).toMatch(/^\uFEFF"报名ID","姓名".*"\r\n".+"$/s);
});

test('a save whose picker is closed counts as cancelled, and asks for no grant', async ({ start }) => {
  const { sandbox, as } = sandboxWithInvoice();
  const phone = start({ sandbox, as });
  await saveInvoice(phone, '保存原票到文件');
  await phone.find('已取消保存。');
  expect(sandbox.sent('GET /invoices/documents/invoices/{id}/download')).toEqual([]);
});

test('a PDF reaches the bundled page in a hidden web view, which goes with the preview', async ({
  start,
}) => {
  const sandbox = createSandbox();
  const phone = start({ sandbox, as: sandbox.world.accounts.chen });
  const { boxes, posted, send } = phone.views;
  const frames = () => boxes().filter(({ view }) => view.name === 'RNCWebView');
  await phone.open(createRoute('earnings'));
  for (const step of ['企业提现', '银行回单已核验，确认到账', '进入原单处理', '查看本单银行回单'])
    await phone.press(step);
  await expect.poll(frames).toHaveLength(1);
  const { view } = frames()[0]!;
  const { html, baseUrl: url } = Object(view.props.newSource);
  expect(html).toContain("default-src 'none'");

  /** Answers as the page would, which doesn't run here, and gives what the app says next. */
  async function answer(question: number, value: unknown): Promise<ViewerOrder[]> {
    send(view, 'topMessage', { url, data: `${question}:${JSON.stringify(value)}` });
    await phone.rest();
    return posted.splice(0).map((text) => JSON.parse(text));
  }
  expect(await answer(READY, true)).toEqual([
    { piece: expect.stringMatching(`^${btoa('%PDF-1')}`) },
    { question: 1 },
  ]);
  expect(await answer(1, 2)).toEqual([{ question: 2, index: 0 }]);
  await answer(2, PAGE);
  await phone.find('企业材料第1页');
  await phone.find('第 1 / 2 页');

  await phone.press('关闭材料预览');
  expect(frames()).toEqual([]);
});
