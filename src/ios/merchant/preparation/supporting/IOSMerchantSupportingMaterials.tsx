/*
 * Lets the owner bind images on the device to the kinds of supporting material, and check them.
 * The draft, its storage and its messages belong to useSection; this form adds the groups, the
 * picking and the check. The groups are worked out anew from the draft, business scope and sales
 * scenes at each render, so a change of scope turns groups on or off without touching their files.
 * A check that succeeds replaces the form with a result view until the owner goes back or the
 * result no longer holds.
 */
import { Fragment, useState } from 'react';

import type { Operation } from '../../../../core/currentness/createOperations';
import { isKeyOf } from '../../../../core/json';
import { Button, Card, Notice, Outcome, SectionTitle, TextLine } from '../../../../ui/widgets';
import type { MerchantMaterialFile } from '../../onboarding/material/inspectMerchantMaterial';
import { kilobytes } from '../../onboarding/material/IOSMerchantMaterialRecord';
import { IMAGE_TYPES, mergedByUri, PICK_CANCELLED, pickMaterials } from '../section/boundFiles';
import { Action, Line } from '../section/controls';
import { PerSubject, SectionCard } from '../section/SectionCard';
import { demand, supportsIdentitySceneSubject } from '../section/sectionRules';
import type { Subject } from '../section/sectionStore';
import { type SectionProps, type SectionWords, useSection } from '../section/useSection';
import {
  emptySupportingDraft,
  inspectSupportingImage,
  type SupportingDraft,
  supportingDraftStorage,
  type SupportingGroup,
  supportingGroups,
  type SupportingKind,
  supportingMaterialPlan,
} from './supportingMaterials';

interface SupportingProps extends SectionProps {
  businessScope: string;
  salesScenes: readonly string[];
}

const words: SectionWords = {
  title: '其他办理材料',
  about:
    '主体登记编号与原件应沿用已通过认证的资料，认证状态仍须核对。本栏不重复填写或回显，仅准备按要求补交的材料。',
  toggle: ['准备', '其他办理材料'],
  buttons: ['检查其他办理材料', '保留其他材料草稿', '清除其他材料草稿'],
  clearQuestion: ['清除此主体的材料关联？', '仅清除此栏的本机关联，不删除原文件或修改已有申请。'],
  loaded: '已读取此主体的本机补充材料，尚未上传。',
  unreadable: '本机补充材料无法读取，原记录已保留，请勿覆盖。',
  failed: '本机材料处理未完成，请重试',
  kept: '本机补充材料草稿已安全保留，未上传或提交。',
  cleared: '本机补充材料关联已清除，原文件和申请未变。',
};

/**
 * Notes for some kinds only. The form looks a kind up with isKeyOf before it shows one.
 */
const HINTS = {
  websiteAuthorization: '须核对网站备案主体与申请主体的关系，目前不判断是否可免交网站授权函。',
  industryQualification: '仅按实际数字内容类目准备资质图片；不因此开放其他支付方式。',
};

/**
 * Being inactive is tested first, so a group that has files but is out of scope isn't reported as
 * chosen.
 */
function standingOf({ active, files }: SupportingGroup): string {
  if (!active) return '本机材料保留，当前范围不使用';
  return files.length > 0 ? `已选择${files.length}张，未上传` : '尚未选择，是否需补交仍待确认';
}

/**
 * Makes a change for `edit` or `setDraft`. It copies the draft and its `files`, and leaves the
 * other kinds as they are.
 */
const withFiles = (kind: SupportingKind, files: MerchantMaterialFile[]) => (draft: SupportingDraft) => ({
  ...draft,
  files: { ...draft.files, [kind]: files },
});

export function IOSMerchantSupportingMaterials(props: SupportingProps) {
  // Has to come before the form is mounted: the storage key can't be built for an unsupported
  // subject, since subjectSlug refuses it.
  if (!supportsIdentitySceneSubject(props.profile.subjectType)) return null;
  return (
    <PerSubject of={props}>
      <SupportingForm {...props} />
    </PerSubject>
  );
}

function SupportingForm(props: SupportingProps) {
  const { context, profile, businessScope, salesScenes } = props;
  const subject: Subject = [context, profile.id, profile.subjectType];
  const section = useSection(props, {
    words,
    // Built at each use and not at each render, so an error in building it surfaces within the
    // action that needs it.
    store: () => supportingDraftStorage(...subject),
    blank: () => emptySupportingDraft(...subject),
    scope: [businessScope, JSON.stringify(salesScenes)],
  });
  const { draft, enabled, message } = section;
  // The result's view has no way to change the draft, so the result holds for as long as its lease.
  const [result, setResult] = useState<{ holds: () => boolean; confirmed: boolean } | null>(null);
  // An inactive group stays in the list while it has files, so that the owner can still see and
  // unbind them.
  const groups = supportingGroups(draft, businessScope, salesScenes).filter(
    ({ active, files }) => active || files.length > 0,
  );

  const pick = ({ kind, label, max, files }: SupportingGroup) =>
    section.act(async ({ isCurrent }) => {
      // The system picker takes several files only where the group has room for more than one.
      const picked = await pickMaterials(IMAGE_TYPES, max > 1);
      if (!picked) return PICK_CANCELLED;
      // Merging comes before counting, so picking a bound file again doesn't use up a place: bound
      // [a, b] with picked [b, c] makes three files, not four.
      const merged = mergedByUri(files, await Promise.all(picked.map(inspectSupportingImage)));
      // Throws before the draft is touched, so with too many files none of the new ones is bound.
      demand(merged.length <= max, `${label}最多关联${max}张，请先解除多余关联`);
      // The picker and the inspections take time, and the account or scope may have changed
      // meanwhile. A late result is then not put into the draft.
      if (isCurrent()) section.setDraft(withFiles(kind, merged));
      return '图片仅关联到本机对应材料栏，尚未上传或生成凭证。';
    });

  // Runs through the section's `check`, which shows the returned sentence at the foot. A broken
  // rule or a refused file throws, and the form stays open with no result.
  const check: Operation = async () => {
    const plan = supportingMaterialPlan(draft, ...subject, businessScope, salesScenes);
    // Files of inactive groups aren't inspected again, so a missing one there doesn't stop the
    // check.
    const images = plan.groups.flatMap(({ active, files }) => (active ? files : []));
    for (const image of images) await inspectSupportingImage(image);
    // `holds` is kept as a function and asked at each render, so an outdated result gives way to
    // the form without being reset.
    if (section.isCurrent()) setResult({ holds: section.isCurrent, confirmed: false });
    return images.length > 0
      ? '已检查本机已关联图片；适用性、上传和安全核验仍待确认，不代表完整进件资料齐备。'
      : '当前适用材料栏尚未关联图片；不会清空已有申请或认证资料。';
  };

  // Hooks have all run by this point, so returning early here doesn't change their order.
  if (result?.holds()) {
    return (
      <Card>
        <SectionTitle>材料检查结果</SectionTitle>
        <Line>原主体：{profile.legalName}</Line>
        <Notice>本次仅检查本机材料。材料上传与核验未完成，当前不能提交申请。</Notice>
        <Notice>
          {section.isKept
            ? '本机草稿已保存，尚未上传或提交申请。'
            : '本次选择尚未保存到本机，返回编辑后可保存草稿。'}
        </Notice>
        {message !== '' && <Outcome>{message}</Outcome>}
        {groups.map((group) => (
          <Line key={group.kind}>
            {group.label}：{standingOf(group)}
          </Line>
        ))}
        <Button
          title={result.confirmed ? '已确认：尚未提交' : '确认尚未提交'}
          disabled={!enabled || result.confirmed}
          onPress={() => setResult({ ...result, confirmed: true })}
        />
        <Button variant="light" title="返回编辑材料" disabled={!enabled} onPress={() => setResult(null)} />
      </Card>
    );
  }

  return (
    <SectionCard section={section} legalName={profile.legalName} check={check}>
      <Notice>哪些材料必须补交，以当前申请的明确要求为准；没有要求不等于已获准免交。</Notice>
      {groups.map((group) => {
        const { kind, label, active, files } = group;
        // Images are numbered by their place, so unbinding the first of three makes the second
        // number 1. The unbinding button is keyed by the number of files and is mounted anew after
        // a removal; it removes by uri, not by place.
        return (
          <Fragment key={kind}>
            <TextLine kind="label">{label}</TextLine>
            {!active && <Notice>当前范围不使用此栏材料；本机关联仍保留，不会自动提交或删除。</Notice>}
            {isKeyOf(HINTS, kind) && <Notice>{HINTS[kind]}</Notice>}
            {files.map((file, index) => (
              <Fragment key={index}>
                <Line>
                  图片{index + 1} · {kilobytes(file.byteSize)} KB · 仅本机关联
                </Line>
                <Action
                  key={files.length}
                  title={`解除${label}图片${index + 1}关联`}
                  onPress={() =>
                    section.edit(
                      withFiles(
                        kind,
                        files.filter(({ uri }) => uri !== file.uri),
                      ),
                    )
                  }
                />
              </Fragment>
            ))}
            <Action title={`关联${label}`} disabled={!active} onPress={() => pick(group)} />
          </Fragment>
        );
      })}
      <Notice>
        仅支持JPG、PNG、BMP，每张不超过5MB。本栏不上传文件、不生成签名或开通收款；通用补充材料仍在联系人与开户行栏准备。
      </Notice>
    </SectionCard>
  );
}
