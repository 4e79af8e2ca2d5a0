import { useState } from 'react';

import type { Operation } from '../../../../core/currentness/createOperations';
import { isConfirmed } from '../../../../core/isConfirmed';
import { userStatusLabel } from '../../../../core/messages/userFacing';
import { isAccessRefusal } from '../../../../core/request/apiError';
import { Card, Notice, SectionTitle, TextLine } from '../../../../ui/widgets';
import { readFailure } from '../../../failureSentences';
import { MessageLine, StepButton } from '../../../pageParts';
import type { MerchantBaseFields } from '../merchantForm';
import { type SavingPanelProps, useSavingPanel } from '../useSavingPanel';
import { merchantApplicationJournal } from './applicationJournal';
import {
  canSaveMerchantApplication,
  MerchantApplicationError,
  type MerchantApplicationRecord,
  merchantApplicationWriteEnabled,
  readMerchantApplication,
  saveMerchantApplication,
} from './merchantApplication';

type DraftProps = SavingPanelProps<MerchantBaseFields>;

function useDraftPanel(props: DraftProps) {
  const { context, fields } = props;
  const panel = useSavingPanel(props, {
    journalOf: merchantApplicationJournal,
    unreadable: '原开户保存记录无法读取，请保留记录并联系支持',
    sentenceFor: (error) =>
      error instanceof MerchantApplicationError
        ? error.message
        : readFailure('开户草稿操作未完成，请稍后查询')(error),
  });
  const [shown, setShown] = useState<{ record?: MerchantApplicationRecord; isCurrent: () => boolean }>();
  const application = (shown?.isCurrent() && shown.record) || null;
  const consented = panel.consented && application !== null;

  function show(record?: MerchantApplicationRecord): void {
    setShown({ record, isCurrent: panel.isCurrent });
    panel.setConsented(false);
  }

  const watched =
    (operation: Operation): Operation =>
    (running) =>
      operation(running).catch((error: unknown) => {
        if (!running.isCurrent()) return;
        const own = error instanceof MerchantApplicationError ? error : null;
        if (own?.kind === 'access' || isAccessRefusal(error)) return props.onAccessLost(error);
        if (own?.kind === 'pending') panel.setPending(true);
        if (own?.kind === 'conflict') show(own.latest);
        throw error;
      });

  const read: Operation = async ({ signal, isCurrent }) => {
    show();
    const record = await readMerchantApplication(context, signal);
    const isPending = await panel.readJournal();
    if (isCurrent()) show(record);
    return isPending
      ? '已读取当前资料；原保存结果仍未核实，不会重复提交，请联系支持核对原记录'
      : '已读取平台开户草稿；本机填写尚未改变';
  };

  const submit: Operation = async ({ signal, isCurrent }) => {
    await props.onPreserve();
    if (!application || !isCurrent()) return;
    const saved = await saveMerchantApplication(context, application, fields, consented, signal, isCurrent);
    if (isCurrent()) show(saved);
    return '平台开户基础草稿已保存；未提交微信审核，未开通收款';
  };

  const ask = async (title: string, message: string, text: string, no: string) =>
    (await isConfirmed(title, message, { text }, no)) && panel.isCurrent() && panel.isUnchanged();
  const askToSave = () =>
    ask(
      '保存平台开户基础草稿？',
      '仅保存商户简称、实际经营范围和本次开户意愿；保留已有安全材料，不提交微信审核，不开通收款。',
      '确认保存草稿',
      '继续核对',
    );

  return {
    ...panel,
    application,
    consented,
    read: () => panel.run(watched(read)),
    save: () => panel.askAndRun(askToSave, watched(submit)),
    async adopt({ merchantShortName, businessScope }: MerchantBaseFields) {
      const message = '仅替换本机商户简称和经营范围，其他本机资料保持不变。';
      if (await ask('采用平台基础资料？', message, '采用', '保留本机填写')) {
        props.onAdopt({ merchantShortName, businessScope });
      }
    },
  };
}

export function IOSMerchantApplicationDraft(props: DraftProps) {
  const panel = useDraftPanel(props);
  const { application, busy, pending, loaded, consented } = panel;
  if (!panel.active) return null;
  const isEditable = canSaveMerchantApplication(application);
  const mayConsent = !busy && !pending && loaded && isEditable;
  const maySave = merchantApplicationWriteEnabled();
  const readTitle = pending ? '查询当前开户草稿' : '读取平台开户草稿';

  return (
    <Card>
      <SectionTitle>平台开户基础草稿</SectionTitle>
      <Notice>
        仅维护商户简称和实际经营范围。联系人、开户行及证件的本机资料不会随本次保存上传；已有安全材料保持不变。
      </Notice>
      <MessageLine {...panel} />
      {pending && (
        <Notice>有一次保存还在等待核验。这里只查看当前草稿，不会重复保存；原保存结果仍需核对。</Notice>
      )}
      <StepButton
        title={busy ? '正在核对开户草稿…' : readTitle}
        variant="dark"
        disabled={busy || !loaded}
        onPress={panel.read}
      />
      {application && (
        <>
          <TextLine>{application.merchantShortName || '尚无开户草稿'}</TextLine>
          <TextLine>状态：{userStatusLabel(application.status)}</TextLine>
          <StepButton
            title="将平台简称与经营范围填入本机"
            disabled={busy || pending || !application.applicationNo}
            onPress={() => panel.adopt(application)}
          />
          {!isEditable && (
            <Notice>原申请尚不具备可复用的安全材料或不允许编辑，本页不会创建新申请或补造材料。</Notice>
          )}
        </>
      )}
      {!maySave && <Notice>平台开户草稿保存暂未开放；仍可读取状态和保留本机资料。</Notice>}
      <StepButton
        title={consented ? '已确认本次开户意愿' : '确认本次开户意愿'}
        disabled={!mayConsent}
        onPress={() => panel.setConsented(!consented)}
      />
      <StepButton
        title="保存平台开户基础草稿"
        variant="dark"
        disabled={!(mayConsent && consented && maySave)}
        onPress={panel.save}
      />
    </Card>
  );
}
