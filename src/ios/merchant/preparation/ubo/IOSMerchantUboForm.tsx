/*
 * Shows the form for a subject's beneficial owners, or a notice where the subject type doesn't
 * need them. `useSection` holds the draft and its storage; this form adds the sole-owner
 * declaration, the current slot and the check of the whole section. The people themselves are
 * edited in `UboPeople`, which appears once `sole` is false. A reserved image locks the section,
 * since the outcome of its upload isn't known.
 */
import { Card, Notice, SectionTitle } from '../../../../ui/widgets';
import { Action, Line } from '../section/controls';
import { PerSubject, SectionCard } from '../section/SectionCard';
import type { Subject } from '../section/sectionStore';
import { type SectionProps, type SectionWords, useSection } from '../section/useSection';
import {
  emptyUboDraft,
  hasReservedUboMaterial,
  uboApplicable,
  uboDraftStorage,
  type UboPerson,
} from './uboDraft';
import { localUboMaterial } from './uboMaterial';
import { UboPeople } from './UboPeople';
import { uboPreparation } from './uboPreparation';
import { useState } from 'react';

const words: SectionWords = {
  title: '最终受益人资料',
  about: '沿用原主体，仅准备本机资料。不要把本机图片当作已上传凭证。',
  toggle: ['填写', '最终受益人资料'],
  buttons: ['检查最终受益人资料', '保留最终受益人草稿', '清除最终受益人草稿'],
  clearQuestion: ['清除此主体的受益人草稿？', '只影响本机本组资料，不撤销已有申请或删除认证原件。'],
  loaded: '已读取此主体的本机受益人草稿，未提交审核。',
  unreadable: '本机受益人草稿无法读取，原记录已保留，请勿覆盖。',
  failed: '受益人本机资料处理未完成，请重试',
  kept: '本机受益人草稿已安全保留，未上传或提交。',
  cleared: '本机受益人草稿已清除，已有申请未改变。',
};

export function IOSMerchantUboForm(props: SectionProps) {
  // Decided before `UboForm` is mounted, so for these subjects its hooks don't run and no section
  // is set up.
  if (!uboApplicable(props.profile.subjectType)) {
    return (
      <Card>
        <SectionTitle>最终受益人</SectionTitle>
        <Notice>当前主体按现有办理规则无需填写此组资料，不会生成受益人名单。</Notice>
      </Card>
    );
  }
  return (
    <PerSubject of={props}>
      <UboForm {...props} />
    </PerSubject>
  );
}

function UboForm(props: SectionProps) {
  const { context, profile } = props;
  const subject: Subject = [context, profile.id, profile.subjectType];
  const blank = () => emptyUboDraft(...subject);
  const section = useSection(props, {
    words,
    blank,
    store: () => uboDraftStorage(...subject),
    isLocked: hasReservedUboMaterial,
  });
  const [slot, setSlot] = useState(0);
  const { draft, edit } = section;
  const chosen = (sole: boolean) => (draft.sole === sole ? '已选：' : '');

  // Declaring a sole owner starts from a blank draft, because `uboPreparation` refuses `sole`
  // together with a filled slot. With four blank people the change is made at once; otherwise the
  // owner has to confirm the loss first.
  function declareSole(): void {
    const alone = { ...blank(), sole: true };
    // Stricter than `isPopulated`: a slot with nothing but a document type counts as content here,
    // so the choice isn't dropped without asking.
    const isBlank = ({ fields, front, back }: UboPerson) =>
      !front && !back && !Object.values(fields).some(Boolean);
    if (draft.people.every(isBlank)) return edit(() => alone);
    section.confirm(
      '改为唯一最终受益人？',
      '将清除此组其他受益人的本机文字及材料关联，不删除原文件，也不修改已有申请。',
      async () => section.setDraft(alone),
      '确认变更',
      '保留原资料',
    );
  }

  // The texts are checked first, and a failure there ends the check before a file is read. The
  // local images are then inspected one after another; the resulting bindings are dropped, so the
  // draft stays as it is.
  async function check(): Promise<string> {
    const { materials } = uboPreparation(draft, ...subject);
    for (const { binding } of materials) {
      if (binding?.state !== 'local') continue;
      await localUboMaterial(binding.document, context, profile.id, binding.slot, binding.side);
    }
    // An owner with an identity document of two sides and just the front linked gives two
    // materials, one of them missing, so the message names 1. Missing images don't fail the check.
    const missing = materials.filter(({ state }) => state === 'missing').length;
    return missing > 0
      ? `文字格式已检查，仍有${missing}项证件图片未关联；尚未上传或提交。`
      : '本组本机资料已检查；材料尚未完成上传与安全核验，不代表已提交审核。';
  }

  return (
    <SectionCard section={section} legalName={profile.legalName} check={check}>
      <Line>原负责人：{profile.legalRepresentativeName}</Line>
      {hasReservedUboMaterial(draft) && (
        <Notice>
          存在原材料上传准备凭证，完成状态尚未确认。本组暂不编辑、清除或重新上传，请保留记录核对。
        </Notice>
      )}
      <Action title={`${chosen(true)}负责人是唯一最终受益人`} onPress={declareSole} />
      <Action
        title={`${chosen(false)}有其他最终受益人`}
        onPress={() => edit((last) => ({ ...last, sole: false }))}
      />
      <Notice>请选择符合实际情况的声明；非唯一时可填写一至四名最终受益人，不自动代填身份。</Notice>
      {draft.sole === false && <UboPeople context={context} section={section} slot={slot} onSlot={setSlot} />}
    </SectionCard>
  );
}
