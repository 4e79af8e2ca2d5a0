/*
 * Shows the form for the contact e-mail, the bank details and up to five supplementary files of
 * one merchant profile. `useSection` owns the draft, and the inputs and file actions change it
 * through `edit`, `setDraft` and `act`. Nothing here uploads or submits: checking runs the same
 * `contactBankSection` rule the pre-check uses and inspects the bound files again.
 */
import { Fragment } from 'react';

import type { Operation } from '../../../../core/currentness/createOperations';
import { ensure } from '../../../../core/ensure';
import { Notice, SectionTitle } from '../../../../ui/widgets';
import {
  type MerchantMaterialFile,
  merchantMaterialTypes,
} from '../../onboarding/material/inspectMerchantMaterial';
import { inspectAgain, mergedByUri, pickMaterials } from '../section/boundFiles';
import { Action, Inputs, Line } from '../section/controls';
import { PerSubject, SectionCard } from '../section/SectionCard';
import { type SectionProps, type SectionWords, useSection } from '../section/useSection';
import {
  contactBankDraftStorage,
  contactBankFields,
  contactBankSection,
  emptyContactBankDraft,
  MAX_SUPPLEMENTS,
} from './contactBank';

const words: SectionWords = {
  title: '联系人与开户行资料',
  about: '沿用原商家主体和收款账户，不在此修改户名、账号。本页只准备本机草稿，尚未提交申请。',
  toggle: ['填写', '联系人与开户行'],
  buttons: ['检查联系人与开户行资料', '保留联系人与开户行草稿', '清除联系人与开户行草稿'],
  clearQuestion: ['清除本机草稿？', '仅清除此主体的本机资料和材料关联，不删除原文件，也不修改已有申请。'],
  loaded: '已读取此主体的本机草稿，未提交平台或微信。',
  unreadable: '本机草稿无法读取，已保留原记录；请勿重复保存覆盖。',
  failed: '本机资料处理未完成，请重试',
  kept: '本机草稿已安全保留，未提交平台或微信。',
  cleared: '本机草稿已清除，已有商家申请未改变。',
};

export function IOSMerchantContactBankForm(props: SectionProps) {
  return (
    <PerSubject of={props}>
      <ContactBankForm {...props} />
    </PerSubject>
  );
}

/**
 * Kept apart from the exported component so that the hook state lives beneath `PerSubject` and
 * goes when that subtree is replaced.
 */
function ContactBankForm(props: SectionProps) {
  const { context, profile } = props;
  const section = useSection(props, {
    words,
    // Building the storage throws when an id is empty, so it is handed over as a function for
    // `useSection` to call.
    store: () => contactBankDraftStorage(context, profile.id),
    blank: () => emptyContactBankDraft(context, profile.id),
  });
  const { draft, edit } = section;
  const { fields, supplementaryMaterials: bound } = draft;
  const withFiles = (supplementaryMaterials: MerchantMaterialFile[]) => ({
    ...draft,
    supplementaryMaterials,
  });
  // Strips the mask down to its digits: `**** 1234` leaves `1234`, shown as `****1234`. With fewer
  // than four digits, or no account at all, the line says the details aren't shown here.
  const digits = profile.settlementAccountMasked?.replace(/\D/g, '') ?? '';

  const choose: Operation = async ({ isCurrent }) => {
    const picked = await pickMaterials(merchantMaterialTypes, true);
    if (!picked) return '已取消选择，原材料绑定保持不变。';
    const merged = mergedByUri(bound, picked);
    // The limit applies to the merged list, not to the pick: 4 bound files and 2 different new
    // ones make 6, which is refused and leaves the draft as it was.
    ensure(merged.length <= MAX_SUPPLEMENTS, '补充材料最多5份，请移除多余材料后重试');
    // The picker can stay open for long, so a run that is no longer current mustn't write its
    // files into the draft.
    if (isCurrent()) section.setDraft(withFiles(merged));
    return '材料已绑定到本机补充资料，尚未上传或生成凭证。';
  };

  async function check(): Promise<string> {
    // Called for its errors; the result isn't used. The files are inspected after the texts pass,
    // and one failed inspection fails the whole check.
    contactBankSection(fields, profile);
    await Promise.all(bound.map(inspectAgain));
    return '本组资料已通过本机格式检查；未提交审核，联行号所属银行仍需核验。';
  }

  // Removal compares the file objects themselves, so just the pressed entry goes. The remove
  // button is keyed by the number of files, so React mounts new buttons after a change instead of
  // reusing the one at the same index.
  return (
    <SectionCard section={section} legalName={profile.legalName} check={check}>
      <Line>超级管理员：{profile.legalRepresentativeName}</Line>
      <Line>
        结算账户：{profile.settlementAccountType === 'operator' ? '经营者本人' : '单位对公'} ·{' '}
        {digits.length >= 4 ? `****${digits.slice(-4)}` : '账户详情不在此显示'}
      </Line>
      <Inputs
        table={contactBankFields}
        texts={fields}
        keys={['contactEmail', 'accountBank', 'bankBranchId', 'bankName']}
        onChange={(key, text) => edit((last) => ({ ...last, fields: { ...last.fields, [key]: text } }))}
      />
      <Notice>仅保留联系人邮箱及开户行补充信息；原手机号、证件与收款账号不回显，也不改写。</Notice>
      <Notice>本机空白字段不代表已保存资料为空，也不会清除原申请。</Notice>
      <SectionTitle>补充材料本地绑定</SectionTitle>
      <Notice>最多5份图片或PDF。此处绑定后续补充材料用途，不是上传成功或微信材料凭证。</Notice>
      {bound.map((file, index) => (
        <Fragment key={index}>
          <Line>{file.fileName} · 补充材料 · 未上传</Line>
          <Action
            key={bound.length}
            title={`移除补充材料 ${index + 1}`}
            onPress={() => edit(() => withFiles(bound.filter((other) => other !== file)))}
          />
        </Fragment>
      ))}
      <Action title="关联补充材料" onPress={() => section.act(choose)} />
    </SectionCard>
  );
}
