import { act, render, screen, waitFor } from '@testing-library/react';
import { describe, expect, test, vi } from 'vitest';

import { isEnabled, press } from '../../core/testing/hands';
import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { setAppState } from '../../platform/appLifecycle.node';
import { openDialog } from '../../platform/dialogs';
import { AndroidInvoiceBindingApplication } from './binding/AndroidInvoiceBindingApplication';
import { AndroidInvoiceBindingStatus } from './binding/AndroidInvoiceBindingStatus';
import { AndroidInvoiceCapabilityPanel } from './capability/AndroidInvoiceCapabilityPanel';
import { AndroidInvoicePolicyEditor } from './policy/AndroidInvoicePolicyEditor';
import { type InvoicingScene, invoicingScene } from '../testing/invoicingScene';

const BASE = '/invoice-management/communities/{id}';
const shows = (text: string | RegExp) => screen.findByText(text);
const answer = (text: string) => act(async () => pressDialogButton(text));
const propsOf = ({ session, ports }: InvoicingScene) => ({
  ...session,
  ports,
  onClose: vi.fn(),
  onBusyChange: vi.fn(),
});

async function leaveAndReturn() {
  await act(async () => setAppState('background'));
  await act(async () => setAppState('active'));
}

describe.each([
  ['application', AndroidInvoiceBindingApplication, '账号或社群已变化，请重新进入主体申请'],
  ['status', AndroidInvoiceBindingStatus, '账号或社群已变化，请重新进入开票主体绑定'],
  ['policy', AndroidInvoicePolicyEditor, '开票政策账号或社群已变化，请重新进入'],
  ['capability', AndroidInvoiceCapabilityPanel, '开票授权账号或社群已变化，请重新进入'],
])('the %s panel', (_name, Panel, mismatch) => {
  test("is busy until it has read, and won't use another session's ports", async () => {
    const props = propsOf(await invoicingScene());
    const { rerender, container } = render(<Panel {...props} />);
    await shows('城南读书会工作室');
    await waitFor(() => expect(props.onBusyChange.mock.calls.flat()).toEqual([true, false]));
    rerender(<Panel {...props} token="another" />);
    expect(container.textContent).toBe(mismatch);
  });

  test('leads to sign-in after a 401, and shows nothing to someone without the right', async () => {
    const expired = watchSessionExpiry();
    const scene = await invoicingScene();
    scene.faults.once('GET /account/access-context', { refuse: 401 });
    render(<Panel {...scene.session} onClose={() => {}} />);
    await waitFor(() => expect(expired).toHaveBeenCalledOnce());
    scene.revoke('finance.manage', 'merchant.open');
    await press(/^(重新)?查询(?!.*…)/);
    await shows(/^未获得(开票管理|主体申请查看)权限/);
    expect(screen.queryByText('城南读书会工作室')).toBeNull();
  });
});

describe('an application for the binding', () => {
  const SUBMIT = '核对主体并提交审核';
  const POST = `POST ${BASE}/seller-binding`;

  async function open(prepare?: (scene: InvoicingScene) => void) {
    const scene = await invoicingScene('unbound');
    prepare?.(scene);
    const view = render(<AndroidInvoiceBindingApplication {...propsOf(scene)} />);
    await shows('尚未提交主体申请');
    return { ...scene, ...view };
  }

  test('goes out only after a yes that was given in the same stay', async () => {
    const { sent } = await open();
    await press(SUBMIT);
    expect(openDialog()?.message).toMatch(/^山野徒步社工作室\n纳税识别信息：9233\*+/);
    expect(isEnabled('返回发票管理')).toBe(false);
    await answer('返回核对');
    await press(SUBMIT);
    await leaveAndReturn();
    await answer('确认主体并提交');
    await press(SUBMIT);
    expect(sent(POST)).toEqual([]);
    await answer('确认主体并提交');
    await shows('申请已提交平台审核；审核通过不代表已完成微信授权或已开具发票。');
    await shows('平台审核中');
    expect([sent(POST).length, isEnabled(SUBMIT)]).toEqual([1, false]);
  });

  test.each<[string, (scene: InvoicingScene) => void]>([
    ['未获得主体申请权限，请联系社群主或平台管理员。', ({ revoke }) => revoke('merchant.open')],
    ['暂时只能核对经营主体，提交审核尚未开放。', ({ ports }) => (ports.enabled = false)],
  ])('stays shut: %s', async (sentence, prepare) => {
    await open(prepare);
    await shows(sentence);
    await waitFor(() => expect(isEnabled('查询原申请')).toBe(true));
    expect(isEnabled(SUBMIT)).toBe(false);
  });

  test('is stopped by a change of rights just before it leaves, and then shows as pending on both panels', async () => {
    const scene = await open(({ afterStoring, revoke }) => afterStoring(() => revoke('data.export')));
    await press(SUBMIT);
    await answer('确认主体并提交');
    await shows('管理权限已变化，请重新查询原申请');
    await shows('有原申请待核对，只能查询原申请，不会重复提交。');
    await press('查询原申请');
    await waitFor(() => expect(isEnabled('查询原申请')).toBe(true));
    expect([scene.sent(POST), isEnabled(SUBMIT)]).toEqual([[], false]);

    scene.rerender(<AndroidInvoiceBindingStatus {...propsOf(scene)} />);
    await shows('有原申请记录待核对；本页只查询，不重新提交或删除原记录。');
    expect(scene.stored.size).toBe(1);
  });
});

describe('the policy editor', () => {
  const SAVE = '保存开票政策';
  const PUT = `PUT ${BASE}/policy`;
  const toggle = (name: string) => screen.getByRole('switch', { name });
  const isOn = (name: string) => toggle(name).getAttribute('aria-checked') === 'true';

  async function open(prepare?: (scene: InvoicingScene) => void) {
    const scene = await invoicingScene();
    prepare?.(scene);
    const onDirtyChange = vi.fn();
    render(<AndroidInvoicePolicyEditor {...propsOf(scene)} onDirtyChange={onDirtyChange} />);
    await shows('当前政策：逐单人工审核 · 版本 3');
    return { ...scene, isDirty: () => onDirtyChange.mock.lastCall?.[0] === true };
  }

  test('lets a finance manager change only the delivery, and keeps delivery on the platform', async () => {
    const { sent, isDirty } = await open(({ revoke }) => revoke('merchant.manage'));
    await press(toggle('邮箱交付'));
    await press(toggle('邮箱交付'));
    expect([isDirty(), isEnabled(SAVE)]).toEqual([false, false]);
    const shut = [toggle('专用发票'), ...screen.getAllByRole('radio')];
    expect(shut.map((one) => one.getAttribute('aria-disabled'))).toEqual(['true', 'true', 'true']);
    await press(toggle('微信卡包'));
    await press(SAVE);
    await answer('确认保存');
    await shows('开票政策已保存并核对当前版本。');
    expect(sent(PUT)[0]?.body).toEqual({
      walletDeliveryEnabled: true,
      siteDeliveryEnabled: true,
      expectedVersion: 3,
    });
    expect(isDirty()).toBe(false);
  });

  test("sends only what was chosen since another's save, and no delivery to a server that lacks one", async () => {
    const { sent, setup } = await open((scene) =>
      Reflect.deleteProperty(scene.setup.policy, 'emailDeliveryEnabled'),
    );
    expect(screen.getAllByText('暂不可用')).toHaveLength(2);
    await press(screen.getByRole('radio', { name: '申请后自动开票' }));
    await press(SAVE);
    await answer('确认保存');
    await shows('当前政策：申请后自动开票 · 版本 4');
    await press(toggle('专用发票'));
    Object.assign(setup.policy, { version: 5, processingMode: 'MANUAL_REVIEW' });
    await press(SAVE);
    await answer('确认保存');
    await shows('开票政策或权限版本已变化，请保留选择并重新核对');
    await press('重新查询政策与原结果');
    await press(SAVE);
    await answer('确认保存');
    await shows('当前政策：逐单人工审核 · 版本 6');
    expect(sent(PUT).map(({ body }) => body)).toEqual([
      { processingMode: 'AUTO_AFTER_APPLICATION', expectedVersion: 3 },
      { specialEnabled: false, expectedVersion: 5 },
    ]);
  });

  test('keeps each choice until it is saved, also by somebody else', async () => {
    const { setup, isDirty, sent } = await open();
    await press(toggle('专用发票'));
    Object.assign(setup.policy, { version: 4, specialEnabled: false });
    await press('重新查询政策与原结果');
    await shows('当前政策：逐单人工审核 · 版本 4');
    expect(isDirty()).toBe(false);
    await press(toggle('专用发票'));
    await press(toggle('邮箱交付'));
    await press(SAVE);
    await answer('确认保存');
    await shows('当前政策：逐单人工审核 · 版本 5');
    expect(sent(PUT)[0]?.body).toMatchObject({ specialEnabled: true, emailDeliveryEnabled: false });
  });

  test('shows a lost save as pending with its choices, and as nothing to lose', async () => {
    const { faults, isDirty } = await open();
    await press(toggle('微信卡包'));
    expect(isDirty()).toBe(true);
    faults.once(PUT, { lost: 'before' });
    await press(SAVE);
    await answer('确认保存');
    await shows(/^原政策结果仍待核对。/);
    await leaveAndReturn();
    await waitFor(() => expect(isEnabled('返回开票列表')).toBe(true));
    expect([isOn('微信卡包'), isDirty(), isEnabled(SAVE)]).toEqual([true, false, false]);
  });
});

describe('the authorisation', () => {
  const SYNC = '同步开票授权状态';
  const POST = `POST ${BASE}/capability/sync`;

  test('of a new merchant has no times until it is synchronised', async () => {
    const scene = await invoicingScene('unbound');
    render(<AndroidInvoiceCapabilityPanel {...propsOf(scene)} />);
    await shows('最近同步：暂无同步记录');
    await shows('普通发票：暂不可用');
    await press(SYNC);
    await answer('取消');
    await press(SYNC);
    await answer('确认同步');
    await shows('同步结果已确认；不代表已开具发票。');
    await shows(/^最近同步：\d{4}年/);
    expect(scene.sent(POST)).toHaveLength(1);
  });

  test('is pending after the app was left during a synchronisation', async () => {
    const scene = await invoicingScene();
    render(<AndroidInvoiceCapabilityPanel {...propsOf(scene)} />);
    await shows('普通发票：授权可用');
    scene.faults.hold(POST);
    await press(SYNC);
    await answer('确认同步');
    await waitFor(() => expect(scene.sent(POST)).toHaveLength(1));
    await leaveAndReturn();
    await shows('原同步结果尚未确认，仅可查询，不会重复同步。');
    expect(isEnabled(SYNC)).toBe(false);
  });
});
