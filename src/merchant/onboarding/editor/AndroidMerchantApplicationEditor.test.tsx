/*
 * Exercises the merchant application editor as a user would, by its labels and buttons, against a
 * sandbox that stands in for the server and the phone. The sandbox is connected afresh before each
 * test and can lose, refuse or hold a request, so the tests can look at the states in between.
 * They follow three concerns: where sensitive values may go, what survives leaving the app, and
 * when writing or closing is barred. The helpers wait until the editor is idle, since a step begun
 * earlier would meet disabled buttons.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { button, isEnabled, press } from '../../../core/testing/hands';
import { AndroidNavigationContext } from '../../../navigation/navigationContext';
import type { AndroidNavigationState, PendingChangeRegistration } from '../../../navigation/navigationState';
import { setAppState } from '../../../platform/appLifecycle.node';
import { captureKeys, setCaptureAnswer } from '../../../platform/captureGuard.node';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { files } from '../../../platform/files';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { DialogHost } from '../../../ui/DialogHost';
import { merchantSecureFields } from '../application/merchantSecureFields';
import { connectApplicant, fullDraft, JOURNEY, SAVE, SUBMIT } from '../../testing/applicant';
import {
  AndroidMerchantApplicationEditor,
  type AndroidMerchantApplicationEditorProps,
} from './AndroidMerchantApplicationEditor';

const INTENT = '本人为经营者或负责人，确认微信开户意愿';

let sandbox: Awaited<ReturnType<typeof connectApplicant>>;
/**
 * The editor's latest registration with the navigation, through which tests ask whether it is
 * dirty or blocks the way out.
 */
let guard: PendingChangeRegistration;
beforeEach(async () => void (sandbox = await connectApplicant()));

/**
 * Unregistering does nothing here, so guard keeps the last registration even after an unmount.
 */
const navigation = { register: (next: typeof guard) => ((guard = next), () => {}) } as AndroidNavigationState;
/**
 * DialogHost is drawn alongside because the confirmation questions appear there; props come last
 * and so override the session.
 */
const editor = (props: Partial<AndroidMerchantApplicationEditorProps> = {}) => (
  <AndroidNavigationContext value={navigation}>
    <AndroidMerchantApplicationEditor {...sandbox.session} onClose={() => {}} {...props} />
    <DialogHost />
  </AndroidNavigationContext>
);
/**
 * Waits for the status line of a draft, so tests that start from another status call render
 * themselves.
 */
async function show(props?: Parameters<typeof editor>[0]) {
  const shown = render(editor(props));
  await screen.findByText('当前微信申请：资料草稿');
  return shown;
}

const field = (label: string) => screen.getByLabelText<HTMLInputElement>(label);
const fill = (label: string, value: string) => fireEvent.change(field(label), { target: { value } });
const untilIdle = () => waitFor(() => expect(screen.queryByText('正在处理，请稍候…')).toBeNull());

async function upload(label: string, name = '材料.png'): Promise<void> {
  willPickFiles([{ name, content: name }], { leavesApp: true });
  await press(`选择${label}`);
  await press(await screen.findByText('确认上传'));
  await untilIdle();
}

async function confirm(title: string): Promise<void> {
  await press(title);
  await press('确认继续');
  await untilIdle();
}

/**
 * Each change has its own act, so that React has dealt with the background before the app becomes
 * active again.
 */
async function leaveAndReturn(): Promise<void> {
  act(() => setAppState('background'));
  act(() => setAppState('active'));
  await untilIdle();
}

/** The keys of everything that React has drawn. */
function reactKeys(container: HTMLElement): unknown[] {
  type Fiber = { key: unknown; child: Fiber | null; sibling: Fiber | null };
  const keysOf = (fiber: Fiber | null): unknown[] =>
    fiber ? [fiber.key, ...keysOf(fiber.child), ...keysOf(fiber.sibling)] : [];
  // React keeps the root fiber in a property of the container whose name ends in a random suffix.
  // Going through stateNode.current reaches the tree now on screen, where the property itself may
  // hold the older of the two.
  const [, root] = Object.entries(container).find(([name]) => name.startsWith('__reactContainer'))!;
  return keysOf(root.stateNode.current);
}

test('marked values reach the save and nothing else, and are gone once the app is left', async () => {
  const written: string[] = [];
  const store = createMemoryStore();
  setSecureStore({
    ...store,
    // Notes the key and the value before passing the write on, so the store behaves as usual.
    write: (key, value, access) => (written.push(key, value), store.write(key, value, access)),
  });
  const logs = (['log', 'info', 'debug', 'warn', 'error'] as const).map((name) => vi.spyOn(console, name));
  onTestFinished(() => logs.forEach((log) => log.mockRestore()));
  const { container } = await show();

  const marked = {
    legalRepresentativeIdNumber: 'MARK3301',
    'settlement.accountBank': 'MARK银行',
    'contact.email': 'MARK@du.example',
  };
  const { secure } = fullDraft({ secure: marked });
  const keys: unknown[] = [];
  // The identity tab comes last because its number field is looked up again after the save.
  for (const tab of ['主体有效期', '联系方式与结算', '负责人证件']) {
    await press(tab);
    for (const { key, label, group } of merchantSecureFields)
      if (group === tab && secure[key]) fill(label, secure[key]);
    if (tab === '负责人证件') await upload('登记证书补充证明', 'MARK.png');
    // Gathered on each tab, as the fields of a tab are there only while it is chosen.
    keys.push(...reactKeys(container));
  }
  await press('重新填写完整安全资料（不读取原证件）');
  await press(INTENT);
  // Loses the save on its way, which leaves the entered values in the form for the check below.
  sandbox.faults.once(SAVE, { lost: 'before' });
  await confirm('保存微信申请草稿');
  expect(field('负责人证件号码').value).toBe('MARK3301');

  const secrets = new RegExp(`MARK|mdoc1|${sandbox.session.token}`);
  // This check and the next prove that keys and writes were captured at all; without them the
  // absence of secrets would also hold for empty lists.
  expect(keys).toContain('legalRepresentativeIdNumber');
  expect(written.join()).toContain('"action":"save"');
  expect(JSON.stringify([written, keys, logs.map(({ mock }) => mock.calls)])).not.toMatch(secrets);
  expect(await files.list(files.cacheDirectory()!)).toEqual([]);
  // The uploaded file was named MARK.png, so this also shows that its name goes out with no
  // request.
  expect(
    sandbox.log.filter((request) => JSON.stringify(request).includes('MARK')).map(({ route }) => route),
  ).toEqual([SAVE]);

  await leaveAndReturn();
  screen.getByText('登记证书补充证明：已选择 0 份');
  button(INTENT);
  button('重新填写完整安全资料（不读取原证件）');
  expect(field('负责人证件号码').value).toBe('');
  // Opens the tab that held the marked bank and e-mail, so that the search covers their fields
  // too.
  await press('联系方式与结算');
  expect(container.innerHTML).not.toMatch(secrets);
});

test('trips to the picker keep what was entered; a field holds five materials or one', async () => {
  await show();
  await press('经营场景材料');
  await press(INTENT);
  // The sixth upload must leave five materials, and the second authorisation letter below must
  // leave one.
  for (let count = 0; count < 6; count++) await upload('经营资质材料');
  for (let count = 0; count < 2; count++) await upload('网站授权函');
  screen.getByText('经营资质材料：已选择 5 份');
  screen.getByText('网站授权函：已选择 1 份');

  willPickFiles([{ name: '动图.gif', content: 'gif' }], { leavesApp: true });
  await press('选择网站授权函');
  await screen.findByText('材料选择失败，请确认文件可读且不超过20MB');
  await press('移除网站授权函');
  // Submitting is closed while there are unsaved changes, and opens again after the save.
  expect(isEnabled('提交微信审核')).toBe(false);

  await confirm('保存微信申请草稿');
  screen.getByText('草稿已保存至服务器，尚未提交微信审核');
  const references = [...sandbox.world.merchantApplications.materials.keys()];
  // The qualification uploads came first, so the first five references must be theirs, in the
  // order of upload.
  expect(sandbox.sent(SAVE)[0]?.body).toMatchObject({ qualificationReferences: references.slice(0, 5) });
  screen.getByText('经营资质材料：已选择 0 份');
  expect(isEnabled('提交微信审核')).toBe(true);
});

test('leaving the app keeps the harmless edits, and a question asked before it no longer counts', async () => {
  const onClose = vi.fn();
  await show({ onClose });
  fill('经营类目', '旧书');
  await press('本人已阅读并同意商户入网及结算协议');
  await press('保存主体资料');
  // The question is still open when the app is left; pressing its button afterwards must send no
  // PUT.
  await leaveAndReturn();
  await press('确认继续');
  screen.getByText('为保护资料，切到后台后已清除未提交的证件与联系人信息，请重新核对');
  expect([field('经营类目').value, sandbox.sent('PUT'), guard.dirty()]).toEqual(['旧书', [], true]);

  await press('返回办理进度');
  await press('继续编辑');
  await press('重新查询原申请');
  await press('重新读取');
  // Rereading after consent replaces the edit with the server's value, whereas '继续编辑' before it
  // kept the editor open.
  await waitFor(() => expect(field('经营类目').value).toBe('文化艺术交流'));
  expect(onClose).not.toHaveBeenCalled();
});

test('a submission that the app left behind bars writes and the way out, but locks nobody into a page without buttons', async () => {
  const first = await show();
  // Holds the answer back, so that the app can be left while the submission is still on its way.
  const answer = sandbox.faults.hold(SUBMIT);
  await press('提交微信审核');
  await press('确认继续');
  await waitFor(() => expect(sandbox.sent(SUBMIT)).toHaveLength(1));
  await leaveAndReturn();
  answer();
  screen.getByText('上次办理结果未确认，仅查询原申请，不自动重提；请联系支持人员核对原请求');
  // The button back stays enabled although navigation is blocked.
  expect([isEnabled('查询微信最新状态'), isEnabled('返回办理进度'), guard.blocked?.()]).toEqual([
    false,
    true,
    true,
  ]);
  first.unmount();

  // The second editor finds the same pending record, but without protection it draws no form, and
  // so it must not block leaving.
  setCaptureAnswer(() => Promise.reject(new Error('refused')));
  render(editor());
  await screen.findByText('系统隐私保护未启动，暂不能填写敏感资料');
  await waitFor(() => expect(guard.blocked?.()).toBe(false));
  expect(screen.queryByRole('button')).toBeNull();
});

test('the form waits for its protection, which a late answer to an earlier editor does not take away', async () => {
  let agree = () => {};
  const agreed = new Promise<void>((resolve) => (agree = resolve));
  setCaptureAnswer(() => agreed);
  // Unmounted at once, while its request for protection is unanswered; the next editor asks under
  // the same key.
  render(editor()).unmount();
  const { unmount } = render(editor());
  // The read does not wait for the protection; only the form does.
  await waitFor(() => expect(sandbox.sent(JOURNEY)).toHaveLength(1));
  screen.getByText('正在开启资料隐私保护…');
  agree();
  await screen.findByText('当前微信申请：资料草稿');
  // Both requests are answered together, and the key must still be held for the editor that
  // remains.
  expect([...captureKeys]).toEqual([`merchant-${sandbox.session.communityId}`]);
  unmount();
  await waitFor(() => expect(captureKeys.size).toBe(0));
});

test('a failed read is forgotten with the next one; with writes off nothing can be sent', async () => {
  sandbox.faults.once(JOURNEY, { refuse: 503 });
  render(editor({ enabled: false }));
  await screen.findByText('办理资料读取失败，请稍后重新查询；原请求不会自动重提');
  await press('重新查询原申请');
  await screen.findByText('当前微信申请：资料草稿');
  expect(screen.queryByText(/读取失败/)).toBeNull();
  await press('经营场景材料');
  // Filtering leaves the titles of enabled buttons, so an empty list means that all three are
  // closed.
  expect(['选择网站授权函', '保存微信申请草稿', '提交微信审核'].filter(isEnabled)).toEqual([]);
});

test('where WeChat asks for more, the button sends a supplement', async () => {
  // Set before rendering, so that the first read already finds this status.
  Object.assign(sandbox.application, { status: 'supplement_required' });
  render(editor());
  await confirm('提交补充材料');
  screen.getByText('当前微信申请：微信审核中');
  expect(sandbox.sent('POST').map(({ path }) => path.split('/').at(-1))).toEqual(['supplement']);
});

test('a save or a question keeps what it did not send, and secure texts are never left out unsaid', async () => {
  Object.assign(sandbox.application, { status: 'supplement_required' });
  render(editor());
  await screen.findByText('当前微信申请：需要补充材料');
  fill('经营类目', '旧书');
  await press('经营信息');
  fill('微信支付页商户简称', '旧书会');
  await press('联系方式与结算');
  fill('开户银行', '杭州银行');
  await confirm('查询微信最新状态');
  await press(INTENT);
  await confirm('保存微信申请草稿');
  screen.getByText('补充这些材料需要完整填写安全资料');
  // A secure text entered without choosing the full rewrite stops the save before any request; the
  // text stays in its field.
  expect([field('开户银行').value, sandbox.sent(SAVE)]).toEqual(['杭州银行', []]);

  // With the secure text cleared, the same save goes through.
  fill('开户银行', '');
  await confirm('保存微信申请草稿');
  screen.getByText('草稿已保存至服务器，尚未提交微信审核');
  expect(sandbox.sent(SAVE)[0]?.body).toMatchObject({ merchantShortName: '旧书会' });
  await press('主体资料');
  // Saving the application does not send the profile, so its edit must remain and still count as
  // unsaved.
  expect([field('经营类目').value, guard.dirty()]).toEqual(['旧书', true]);

  await press('本人已阅读并同意商户入网及结算协议');
  await confirm('保存主体资料');
  expect([field('经营类目').value, guard.dirty()]).toEqual(['旧书', false]);
});
