import { render, screen, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';

import { answer, fill, isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { unguardedRequest } from '../../../core/testing/unguardedRequest';
import { PDF, untouchedInvoice } from '../../../merchant/testing/connectFinance';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { files } from '../../../platform/files';
import { addFile } from '../../../platform/files.node';
import { businessActionStorage } from '../../growth/businessActionStorage';
import { merchantOwner } from '../../testing/merchantOwner';
import { IOSMerchantInvoices } from './IOSMerchantInvoices';

const SAVE = 'PUT /invoice-management/communities/{id}/policy';
const LIST = 'GET /invoices/communities/{id}';
const untilEnabled = (name: string) => waitFor(() => expect(isEnabled(name)).toBe(true));

async function open({ enabled = false, isGuarded = false } = {}) {
  const sandbox = await merchantOwner();
  const { world, context } = sandbox;
  const invoice = untouchedInvoice(world);
  world.invoices.all.splice(0, Infinity, invoice);
  render(
    <IOSMerchantInvoices
      scope={isGuarded ? context : { ...context, request: unguardedRequest }}
      enabled={enabled}
    />,
  );
  await screen.findByText('本社群票据');
  return { ...sandbox, invoice };
}

async function openPanel(): Promise<void> {
  await press('准备已有电子发票');
  await untilEnabled('保存本机票据资料');
}

async function confirm(name: string, outcome: string | RegExp): Promise<void> {
  await press(name);
  await answer('确认');
  await screen.findByText(outcome);
}

async function pick(name = PDF.name, outcome = 'PDF已在本机核对，尚未上传。'): Promise<string> {
  const uri = addFile(name, PDF.content);
  willPickFiles([{ ...PDF, name, reported: { uri } }]);
  await press('选择并核对 PDF 发票');
  await screen.findByText(outcome);
  return uri;
}

const untilGone = (uri: string) => waitFor(async () => expect((await files.info(uri)).exists).toBe(false));

test('as shipped a draft is kept and a PDF checked, whose copy goes with the next pick or the foreground', async () => {
  await open();
  await openPanel();
  fill('手工审核说明', '已核对');
  fill('商户发票号码', '24330001');
  await press('保存本机票据资料');
  await screen.findByText('已保存本机票据资料，尚未上传或交付。');
  const first = await pick();
  expect(['提交人工审核记录', '上传已有电子发票', '保存商户开票策略'].filter(isEnabled)).toEqual([]);
  const refused = await pick('发票.txt', '操作结果尚未确认，请查询原票据，不要重复上传');
  await untilGone(first);
  expect(screen.queryByText(/^已选择 /)).toBeNull();
  await leaveAndReturn();
  await untilGone(refused);
  await screen.findByText('本社群票据');
  expect(screen.queryByText('取消本次编辑')).toBeNull();
  await openPanel();
  screen.getByDisplayValue('24330001');
});

test('switched on, an invoice is delivered; a lost reply is looked up, and an edit voids a question', async () => {
  const { invoice, faults, sent } = await open({ enabled: true });
  await openPanel();
  fill('手工审核说明', '已核对');
  await press('提交人工审核记录');
  fill('商户发票号码', '24330001');
  await answer('确认');
  expect(sent('POST')).toEqual([]);
  await confirm('提交人工审核记录', '本次人工审核回执已核对；尚未上传或交付发票。');
  await pick();
  await press('上传已有电子发票');
  await screen.findByText(/^文件传输完成；/);
  fill('发票开具日期', '2026-3-01');
  expect(isEnabled('确认已有发票交付')).toBe(false);
  fill('发票开具日期', '2026-03-01');
  faults.once('POST /invoices/communities/{id}/invoices/{invoiceId}/issue', { lost: 'after' });
  await press('确认已有发票交付');
  await answer('确认');
  await press('查询原票据办理结果');
  await screen.findByText('原交付请求回执已核对，未重复上传或开票。');
  expect(invoice).toMatchObject({ status: 'issued', invoiceNo: '24330001' });
});

test('after a stop no progress shows, nor during a look-up, and a rejected delivery takes another number', async () => {
  const { invoice, faults } = await open({ enabled: true });
  await openPanel();
  fill('手工审核说明', '已核对');
  await confirm('提交人工审核记录', '本次人工审核回执已核对；尚未上传或交付发票。');
  fill('商户发票号码', '24330001');
  await leaveAndReturn();
  await openPanel();
  fill('发票开具日期', '2026-03-01');
  await pick();
  // The second reading, with the upload already granted.
  faults.once(LIST, { late: 0 });
  const goOn = faults.hold(LIST);
  faults.hold('PUT /{...key}');
  await press('上传已有电子发票');
  await screen.findByText('正在传输：0%');
  goOn();
  await screen.findByText('正在传输：100%');
  await press('停止本次等待');
  const answerNow = faults.hold('GET /account/access-context');
  await press('查询原票据办理结果');
  await screen.findByText('停止本次等待');
  expect(screen.queryByText(/^正在传输/)).toBeNull();
  answerNow();
  await screen.findByText(/^原阶段回执已核对/);
  await press('继续同一原 PDF 上传');
  await screen.findByText(/^文件传输完成；/);

  invoice.version += 1;
  await confirm('确认已有发票交付', /^操作结果尚未确认/);
  invoice.version -= 1;
  fill('商户发票号码', '24330002');
  await press('保存本机票据资料');
  await press('取消本次编辑');
  await openPanel();
  screen.getByDisplayValue('24330002');
  await confirm('确认已有发票交付', '原票据已确认交付并重新核对。');
  expect(invoice).toMatchObject({ status: 'issued', invoiceNo: '24330002' });
});

test('the guard refuses a review unsent, which stays pending', async () => {
  const { sent } = await open({ enabled: true, isGuarded: true });
  await openPanel();
  fill('手工审核说明', '已核对');
  await confirm('提交人工审核记录', /^原办理记录已保留/);
  await press('查询原票据办理结果');
  await screen.findByText('原请求结果尚未确认；原编号已保留，未自动重发或新建操作。');
  expect(sent('POST')).toEqual([]);
});

test('a draft for a changed invoice is prepared again, and a damaged one closes the panel’s steps', async () => {
  const { invoice, context, world } = await open();
  await openPanel();
  fill('商户发票号码', '24330001');
  invoice.version += 1;
  await press('重新查询商户票据');
  await press('按当前票据重新准备');
  await waitFor(() => expect(screen.queryByDisplayValue('24330001')).toBeNull());
  await press('取消本次编辑');
  const { accountId, communityId } = context;
  const name = `/merchant-invoice/${communityId}/${world.merchants.of(communityId)!.id}/${invoice.id}`;
  await businessActionStorage(accountId, name).write({ stage: 'odd' });
  await press('准备已有电子发票');
  await screen.findByText('本机原票据记录暂不可读，请保留记录，不要重新上传。');
  expect(isEnabled('保存本机票据资料')).toBe(false);
});

test('after a saved policy, the next save waits for a new preparation', async () => {
  await open({ enabled: true });
  await press('选择申请后自动开票');
  await confirm('保存商户开票策略', '这次设置已保存');
  expect(isEnabled('保存商户开票策略')).toBe(false);
  await press('按当前策略重新准备');
  await screen.findByText('当前策略：申请后自动开票；版本 4');
  await press('选择人工审核后开票');
  await press('保存商户开票策略');
  await answer('确认');
  await waitFor(() => expect(isEnabled('按当前策略重新准备') && !isEnabled('保存商户开票策略')).toBe(true));
  await leaveAndReturn();
  await screen.findByText('当前策略：人工审核后开票；版本 5');
});

test('a chosen way of invoicing outlasts a look at another app, but no newer policy', async () => {
  const { world, context } = await open({ enabled: true });
  await press('选择申请后自动开票');
  await leaveAndReturn();
  await screen.findByText('已选：申请后自动开票');
  world.invoiceSetups.of(world.merchants.of(context.communityId)!).policy.version += 1;
  await leaveAndReturn();
  await screen.findByText('已选：人工审核后开票');
});

test('a save that isn’t found keeps the policy closed, and a lost right clears the workspace', async () => {
  const { faults } = await open({ enabled: true });
  faults.once(SAVE, { lost: 'before' });
  await confirm('保存商户开票策略', '核对上次保存结果');
  await press('核对上次保存结果');
  await screen.findByText('保存结果还在确认，请先核对上次记录');
  expect(['保存商户开票策略', '选择申请后自动开票'].filter(isEnabled)).toEqual([]);
  faults.once('GET /account/access-context', { change: 'currentCommunity.capabilities', to: [] });
  await press('核对上次保存结果');
  await screen.findByText('当前账号或社群权限已变化，请重新进入后查看');
  expect(screen.queryByText('本社群票据')).toBeNull();
});
