/*
 * Runs the section panels, the pre-check and the surrounding onboarding screen as rendered
 * components against a sandbox server, with a scripted file picker. Most tests start from
 * `company()`, which turns the sandbox's profile into an enterprise, keeps its sections and
 * returns builders for the elements, so that a test can rerender one screen with another scope or
 * dirty flag. Steps are taken by visible label and outcomes are read from visible text, while
 * spies on storage and on `onDirtyChange` show what the page doesn't. The tests of saving must
 * open the write path first through `setOpenPaths`.
 */
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { answer, fill, isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { removeAllFiles } from '../../../platform/files.node';
import { setOpenPaths } from '../../../platform/shutPaths';
import { JOURNEY } from '../../../merchant/testing/applicant';
import { beforeApplying, merchantOwner } from '../../testing/merchantOwner';
import { baseFields, keepSections } from '../../testing/preparedApplication';
import { IOSMerchantOnboardingScreen } from '../onboarding/IOSMerchantOnboardingScreen';
import { IOSMerchantSecurePreparation } from './check/IOSMerchantSecurePreparation';
import { merchantDraftV1Journal } from './save/draftJournal';
import { SectionPanels } from './SectionPanels';

const APPLICATION = '/merchant-payment-profiles/communities/{id}/wechat-partner/application';
const EMAIL = '超级管理员邮箱';
const CHECK = '检查完整开户资料';
const SAVE = '保存完整开户资料到平台';
const see = (text: string | RegExp) => screen.findByText(text);
/**
 * The content is one byte over 1024. The panel shows such a picture as 2 KB, which proves that
 * sizes are rounded up.
 */
const picture = (name: string) => ({ name, content: 'x'.repeat(1025) });

/**
 * Waits for the keep button to become enabled, so that nothing is filled in before the section is
 * ready. A test of a section that stays shut can't use this, because the wait would fail.
 */
async function openSection(toggle: string, keep: string): Promise<void> {
  await press(toggle);
  await waitFor(() => expect(isEnabled(keep)).toBe(true));
}
const openContact = () => openSection('填写联系人与开户行', '保留联系人与开户行草稿');

async function company() {
  const sandbox = beforeApplying(await merchantOwner());
  const { onboarding, context } = sandbox;
  // The subject has to change before `keepSections` runs, so that the journey and the kept
  // sections are made for an enterprise with a corporate account.
  onboarding.profile = {
    ...onboarding.profile!,
    subjectType: 'enterprise',
    settlementAccountType: 'corporate',
  };
  const { journey } = await keepSections(context);
  const props = { context, journey, disabled: false };
  // One map and one spy serve every element that `sections` builds here, so a rerender differs in
  // its scope alone.
  const unkept = new Map<string, string>();
  const onDirtyChange = vi.fn();
  return {
    ...sandbox,
    journey,
    onDirtyChange,
    sections: (businessScope = 'community_services') => (
      <SectionPanels {...props} {...{ businessScope, unkept, onDirtyChange }} />
    ),
    preCheck: (dirty = false) => (
      <IOSMerchantSecurePreparation {...props} fields={baseFields} dirty={dirty} />
    ),
  };
}

test('what was typed outlasts a reload and another app without being stored, and goes with the right', async () => {
  const { context, faults } = await company();
  // The spy starts after `company()` has kept its sections, so those writes don't count. It still
  // passes calls through to the real storage.
  const write = vi.spyOn(securePaymentStorage, 'write');
  async function expectEmail(value: string): Promise<void> {
    await openContact();
    expect(screen.getByLabelText(EMAIL)).toHaveProperty('value', value);
  }
  render(<IOSMerchantOnboardingScreen context={context} onExit={vi.fn()} />);
  await openContact();
  fill(EMAIL, 'new@example.com');
  await press('刷新商家办理状态');
  await expectEmail('new@example.com');
  // Leaving for another app is a separate case from the refresh above, and the typed address must
  // come through both.
  await leaveAndReturn();
  await expectEmail('new@example.com');
  await see(/^还有未保留的本机修改/);
  expect(write).not.toHaveBeenCalled();
  write.mockRestore();

  faults.once('GET /account/access-context', { change: 'currentCommunity.capabilities', to: [] });
  await press('刷新商家办理状态');
  await see('当前账号没有这项商家办理权限');
  await press('刷新商家办理状态');
  await expectEmail('xu@example.com');
  // It draws the whole page five times, which is slow on a busy machine.
}, 60_000);

test('supplements are bound all or none, checked again, and cleared after a question', async () => {
  const { sections, onDirtyChange } = await company();
  render(sections());
  await openContact();
  // One of the two files has a type that is refused, so the whole pick fails. The picture must not
  // appear either, although it would pass alone.
  willPickFiles([picture('门头.png'), picture('说明.txt')]);
  await press('关联补充材料');
  await see('本机资料处理未完成，请重试');
  expect(screen.queryByText(/^门头/)).toBeNull();

  willPickFiles([picture('门头.png'), picture('说明.pdf')]);
  await press('关联补充材料');
  await see('说明.pdf · 补充材料 · 未上传');
  await press('检查联系人与开户行资料');
  await see(/^本组资料已通过本机格式检查/);
  // The files vanish after a check that passed. The second check fails, so it has to look at the
  // files again and can't rest on the earlier result or on the names in the list.
  removeAllFiles();
  await press('检查联系人与开户行资料');
  await see('本机资料处理未完成，请重试');

  await press('清除联系人与开户行草稿');
  await answer('清除');
  await see('本机草稿已清除，已有商家申请未改变。');
  // The parent must be told that the section has no unkept changes left. The last call matters
  // here, since earlier ones may have reported true.
  await waitFor(() => expect(onDirtyChange).toHaveBeenLastCalledWith('contact', false));
  expect(screen.getByLabelText(EMAIL)).toHaveProperty('value', '');
});

test('a record that can’t be read shuts its form', async () => {
  const { sections } = await company();
  // A lone brace is text that JSON can't parse. The mock answers every read until it is restored,
  // so opening the form doesn't help.
  const read = vi.spyOn(securePaymentStorage, 'read').mockResolvedValue('{');
  render(sections());
  await see('本机草稿无法读取，已保留原记录；请勿重复保存覆盖。');
  await press('填写联系人与开户行');
  expect(isEnabled('保留联系人与开户行草稿')).toBe(false);
  read.mockRestore();
});

test('the scope that the form says outweighs the one of the earlier application', async () => {
  const { sections, journey } = await company();
  // `journey` is the same object that `sections` passes on, so changing it before the render is
  // enough. The earlier application says digital_content, the form says community_services, and
  // the panel must show the latter.
  journey.providerApplication.application = {
    ...journey.providerApplication.application!,
    businessScope: 'digital_content',
  };
  render(sections());
  await openSection('填写证件与经营资料', '保留证件与经营草稿');
  await see('经营范围：社群线下服务');
});

test('another scope calls for the opening intent again', async () => {
  const { sections, onDirtyChange } = await company();
  render(sections('digital_content'));
  await see('经营范围已变化，请重新确认开户意愿；已保留本机证件资料。');
  await waitFor(() => expect(onDirtyChange).toHaveBeenCalledWith('identity', true));
  // Unmounts the first page, so that its text can't satisfy the searches in the second half.
  cleanup();

  const other = await company();
  const { rerender } = render(other.sections());
  await openSection('填写证件与经营资料', '保留证件与经营草稿');
  await see('已确认所选经营范围及开户意愿');
  // The scope goes from community_services to digital_content and back while the panel stays
  // mounted. Returning to the first value doesn't restore the confirmation, so the check asks for
  // it again.
  rerender(other.sections('digital_content'));
  rerender(other.sections());
  await press('检查证件与经营资料');
  await see('请确认所选经营范围及开户意愿');
});

test('an owner’s images go with the document type, and all owners with the sole declaration', async () => {
  render((await company()).sections());
  await openSection('填写最终受益人资料', '保留最终受益人草稿');
  await press('有其他最终受益人');
  await press('受益人3');
  async function chooseType(label: string): Promise<void> {
    await press(/^受益人3证件类型：/);
    await answer(label);
  }
  await chooseType('外国护照');
  await see('外国护照不需要反面，不会生成反面材料。');
  willPickFiles([picture('护照.png')]);
  await press('选择证件正面／资料页');
  // Choosing the type that is already set keeps the picture. The change to a different type below
  // unbinds it.
  await chooseType('外国护照');
  await see('证件正面／资料页：本机已关联，未上传');
  await chooseType('台湾居民来往大陆通行证');
  await see('证件正面／资料页：未关联');

  const typed = { 姓名: '沈苇', 证件号码: '12345678', 证件住址: '杭州', 证件起始日: '2020-01-01' };
  for (const [label, text] of Object.entries(typed)) fill(`受益人3${label}`, text);
  await press('证件长期有效');
  // The first answer declines the change, so the typed details stay. The check then finds two
  // pictures missing: the front, unbound by the change of type, and the back, which a passport
  // didn't need.
  await press('负责人是唯一最终受益人');
  await answer('保留原资料');
  await press('检查最终受益人资料');
  await see('文字格式已检查，仍有2项证件图片未关联；尚未上传或提交。');
  // This time the change is confirmed. Opening the other owners again shows an empty name, so the
  // declaration has cleared the details and not merely hidden them.
  await press('负责人是唯一最终受益人');
  await answer('确认变更');
  await press('有其他最终受益人');
  expect(screen.getByLabelText('受益人3姓名')).toHaveProperty('value', '');
});

test('a group takes its number of images, and its result goes with the scope', async () => {
  const { sections } = await company();
  const { rerender } = render(sections());
  await openSection('准备其他办理材料', '保留其他材料草稿');
  // The same pick is made twice. The first is bound, and the second goes past this group's limit
  // of one and is refused.
  for (const outcome of ['图片1 · 2 KB · 仅本机关联', '负责人开户承诺函最多关联1张，请先解除多余关联']) {
    willPickFiles([picture('承诺函.png')]);
    await press('关联负责人开户承诺函');
    await see(outcome);
  }
  await press('检查其他办理材料');
  // Still one picture after the refusal, so the rejected pick was neither added nor counted.
  await see('负责人开户承诺函：已选择1张，未上传');
  await see('本次选择尚未保存到本机，返回编辑后可保存草稿。');
  // A new scope takes the result away and brings back the form, now with a group for industry
  // qualifications.
  rerender(sections('digital_content'));
  await see('关联行业资质图片');
});

test('as shipped the check passes and saving stays shut; an edit or another subject takes the result away', async () => {
  const { preCheck, onboarding } = await company();
  const { rerender } = render(preCheck());
  await press(CHECK);
  await see('平台资料保存尚未开放，本机草稿与原请求仍保留。');
  expect(isEnabled(SAVE)).toBe(false);
  // The flag goes to dirty and back to clean. The result stays away, since it described the fields
  // before the edit, and a new check is needed.
  rerender(preCheck(true));
  rerender(preCheck());
  expect(screen.queryByText(SAVE)).toBeNull();
  // Moves the revision on in the sandbox while the page still holds the old journey, so the next
  // check must notice the difference.
  onboarding.profile!.draftRevision += 1;
  await press(CHECK);
  await see('原主体或办理状态已变化，请先刷新商家办理状态，再检查本机资料。');
});

test('an application that changes during its check drops the result', async () => {
  const { preCheck, onboarding, faults, sent } = await company();
  render(preCheck());
  // Counted before the press, because setting up may already have asked for the journey. One more
  // request then proves that the check is under way.
  const before = sent(JOURNEY).length;
  const release = faults.hold(JOURNEY);
  await press(CHECK);
  await waitFor(() => expect(sent(JOURNEY)).toHaveLength(before + 1));
  // The revision moves while the reply is held back, which puts the change between the start and
  // the end of the check.
  onboarding.profile!.draftRevision += 1;
  await act(async () => release());
  await see('预检查期间原主体或申请已变化，旧结果已丢弃，请刷新原状态。');
});

test('an application that was sent back for its documents passes the check in the world as it starts', async () => {
  // Goes without `company()` and takes a seeded account with its application as the sandbox
  // creates them, so that the starting world itself is known to pass.
  const { world, signIn } = connectSandbox();
  const owner = world.accounts.named('温爷爷');
  const context = {
    token: await signIn(owner),
    accountId: owner.id,
    communityId: world.communities.oldtown.id,
  };
  const { journey } = await keepSections(context);
  render(
    <IOSMerchantSecurePreparation
      {...{ context, journey }}
      fields={baseFields}
      disabled={false}
      dirty={false}
    />,
  );
  await press(CHECK);
  await see(/^完整资料已在本机核对/);
});

test('a save that the owner stops waiting for is shown as pending, and looked up', async () => {
  setOpenPaths(['merchantApplicationWriteEnabled']);
  const { preCheck, faults, sent } = await company();
  render(preCheck());
  await press(CHECK);
  await press(SAVE);
  // The hold must be in place before the confirmation, or the save could finish before the owner
  // stops waiting.
  const release = faults.hold(`PUT ${APPLICATION}/draft-v1`);
  await answer('确认保存');
  await waitFor(() => expect(sent('PUT')).toHaveLength(1));
  await press('停止等待资料操作');
  await see(/^有一项原资料保存结果待确认/);
  // The reply is let go after the wait was given up, so the success below comes from the look-up.
  await act(async () => release());
  await press('查询原资料保存结果');
  await see(/^完整资料已保存到平台/);
  expect(screen.queryByText(/^有一项原资料保存结果待确认/)).toBeNull();
});

test('a damaged record of a save shuts the next', async () => {
  setOpenPaths(['merchantApplicationWriteEnabled']);
  const { preCheck, context } = await company();
  // Puts unparsable text under the journal's own key. The write path is open in this test, so the
  // disabled button is due to the damaged record.
  await securePaymentStorage.write(merchantDraftV1Journal(context).key, '{');
  render(preCheck());
  await press(CHECK);
  await see('原资料保存记录暂时无法读取，请保留草稿，暂不提交新保存。');
  await see(SAVE);
  expect(isEnabled(SAVE)).toBe(false);
});
