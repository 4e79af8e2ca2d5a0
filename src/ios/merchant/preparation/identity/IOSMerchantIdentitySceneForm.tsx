/*
 * Shows the form for the responsible person's document, the licence or certificate period and the
 * confirmed business scope. The subject type decides which inputs appear, and
 * `identitySceneSection` applies the same distinctions when checking. All edits go through
 * `useSection`, whose draft is tied to the subject and refitted when the scope changes elsewhere.
 * The verification and application are read just for notices and never enter the draft.
 */
import { labelFor } from '../../../../core/labels';
import { Notice, SectionTitle } from '../../../../ui/widgets';
import type { JourneyApplication, JourneyVerification } from '../../onboarding/merchantJourney';
import { captionOf, chooseOption } from '../section/chooseOption';
import { Action, Inputs, Line } from '../section/controls';
import { PerSubject, SectionCard } from '../section/SectionCard';
import { supportsIdentitySceneSubject } from '../section/sectionRules';
import type { Subject } from '../section/sectionStore';
import { type SectionProps, type SectionWords, useSection } from '../section/useSection';
import {
  certificateOptions,
  ID_CARD,
  identityDocumentOptions,
  NO_END,
  type Option,
} from './identityDocuments';
import {
  type DatedDocument,
  emptyIdentitySceneDraft,
  hasLicence,
  type IdentityField,
  type IdentitySceneDraft,
  identitySceneFields,
  identitySceneSection,
  identitySceneStorage,
  SCENE_LABELS,
} from './identityScene';

interface IdentityProps extends SectionProps {
  verification?: JourneyVerification | null;
  application?: JourneyApplication | null;
  businessScope: string;
}

const words: SectionWords = {
  title: '负责人证件与经营资料',
  about: '仅准备本机资料，不修改原主体、不提交微信，也不开启收款。',
  toggle: ['填写', '证件与经营资料'],
  buttons: ['检查证件与经营资料', '保留证件与经营草稿', '清除证件与经营草稿'],
  clearQuestion: ['清除此主体的证件草稿？', '仅清除本机文字资料，不删除认证原件或修改已有申请。'],
  loaded: '已读取此主体的本机证件资料，未提交审核。',
  unreadable: '本机证件资料无法读取，原记录已保留；请勿重复保存覆盖。',
  failed: '本机证件资料处理未完成，请重试',
  kept: '本机证件草稿已安全保留，未提交平台或微信。',
  cleared: '本机证件草稿已清除，已有申请未改变。',
};

const SCOPE_LABELS = { digital_content: '数字内容', community_services: '社群线下服务' };

/**
 * Copies the draft and its texts instead of changing them, as React state needs.
 */
const withText = (draft: IdentitySceneDraft, key: IdentityField, text: string) => ({
  ...draft,
  fields: { ...draft.fields, [key]: text },
});

export function IOSMerchantIdentitySceneForm(props: IdentityProps) {
  // An unsupported subject type stops here, before storage is opened. The test sits outside the
  // component with the hooks, which therefore run unconditionally.
  if (!supportsIdentitySceneSubject(props.profile.subjectType)) {
    return <Notice>原主体类型暂无法确认，证件资料填写暂不可用。</Notice>;
  }
  return (
    <PerSubject of={props}>
      <IdentitySceneForm {...props} />
    </PerSubject>
  );
}

function IdentitySceneForm(props: IdentityProps) {
  const { context, profile, verification, application, businessScope } = props;
  const { subjectType } = profile;
  // The subject type is part of the identity of a draft, so another type means another stored
  // record.
  const subject: Subject = [context, profile.id, subjectType];
  const section = useSection<IdentitySceneDraft>(props, {
    words,
    store: () => identitySceneStorage(...subject),
    blank: () => emptyIdentitySceneDraft(subject, businessScope),
    scope: [businessScope],
    follows: {
      // The same object comes back when the scope still fits. After a change from
      // `digital_content` to `community_services` the typed texts stay, but the intent must be
      // confirmed again because it was given for the old scope.
      fit: (draft) =>
        draft.businessScope === businessScope
          ? draft
          : { ...draft, businessScope, openingIntentConfirmed: false },
      refitted: '经营范围已变化，请重新确认开户意愿；已保留本机证件资料。',
    },
  });
  const { fields, openingIntentConfirmed } = section.draft;
  const write = (key: IdentityField, text: string) => section.edit((draft) => withText(draft, key, text));

  const inputs = (...keys: IdentityField[]) => (
    <Inputs table={identitySceneFields} texts={fields} keys={keys} onChange={write} />
  );

  function period(document: DatedDocument) {
    // `as const` keeps the exact key type, so `certificate` becomes `certificatePeriodEnd` and can
    // index the field table. The button below writes the no-end mark into that same field in place
    // of a date.
    const end = `${document}PeriodEnd` as const;
    return (
      <>
        {inputs(`${document}PeriodBegin`, end)}
        <Action title={`${identitySceneFields[end].label}：${NO_END}`} onPress={() => write(end, NO_END)} />
      </>
    );
  }

  // `known` serves to caption the stored code and `options` are those offered. A government draft
  // that holds a passport therefore still shows its name, although only the identity card can be
  // chosen.
  function choice(key: IdentityField, known: Option[], options = known) {
    const title = identitySceneFields[key].label;
    const question = { title, message: '请按原件选择，不会修改已有认证资料。', options };
    return (
      <Action
        title={`${title}：${captionOf(known, fields[key])}`}
        onPress={() => chooseOption(section, question, (draft, code) => withText(draft, key, code))}
      />
    );
  }

  async function check(): Promise<string> {
    // No day is passed, so the rule uses today in UTC. It throws its own sentence on the first
    // failure, and the success text is reached only when everything passes.
    identitySceneSection(fields, subjectType, businessScope, openingIntentConfirmed);
    return '本组文字资料已通过格式检查；尚未核对全部材料，未提交审核。';
  }

  // Falls back to an empty object, so a missing verification shows the notice for unconfirmed
  // material instead of failing.
  const { identityFront, identityBack } = verification?.documents ?? {};
  const scenes = application?.salesScenes ?? [];
  // An unknown scene gets an empty label. One such label turns the whole line into the "to be
  // checked" text, and so does an empty list; `web` and `app` give `网站、APP`.
  const sceneLabels = scenes.map((scene) => labelFor(SCENE_LABELS, scene, ''));
  // Hiding an input doesn't erase its text. A description typed for digital content stays in the
  // draft under another scope, and `identitySceneSection` leaves it out. The confirm button works
  // both ways, so pressing it again withdraws the consent, and it is disabled until a scope is
  // chosen.
  return (
    <SectionCard section={section} legalName={profile.legalName} check={check}>
      <Line>负责人：{profile.legalRepresentativeName}</Line>
      <Notice>
        {verification?.status === 'approved' && identityFront && identityBack
          ? '已有认证身份证正反面记录；使用身份证时沿用原记录，无需重复选择图片。原件可用性仍需办理时核对。'
          : '已有认证材料尚未确认；本组只准备文字资料，不要求在此重新上传证件。'}
      </Notice>

      <SectionTitle>负责人证件</SectionTitle>
      {choice(
        'legalRepresentativeIdDocType',
        identityDocumentOptions,
        identityDocumentOptions.filter(({ code }) => subjectType !== 'government' || code === ID_CARD),
      )}
      {inputs('legalRepresentativeIdNumber')}
      {subjectType === 'enterprise' && inputs('legalRepresentativeIdCardAddress')}
      {period('legalRepresentativeIdCard')}
      <Notice>日期请按原件填写；起始日须早于今天。长期有效请选择“长期”。</Notice>

      {hasLicence(subjectType) ? (
        <>
          <SectionTitle>营业执照有效期</SectionTitle>
          <Notice>有效期可以暂不填写；填写时须同时提供起始日和截止日。</Notice>
          {period('businessLicense')}
        </>
      ) : (
        <>
          <SectionTitle>主体登记证书</SectionTitle>
          {choice('certificateType', certificateOptions(subjectType))}
          {period('certificate')}
          <Notice>
            请使用与原主体一致的证书；证书编号、图片及授权材料仍需在完整办理时补齐核对，本组不提交申请。
          </Notice>
        </>
      )}

      <SectionTitle>经营范围与场景</SectionTitle>
      <Line>经营范围：{labelFor(SCOPE_LABELS, businessScope, '尚未选择')}</Line>
      <Notice>经营范围在基础资料中选择；变更后须重新确认开户意愿。此选择不代表获得对应交易权限。</Notice>
      <Line>原申请经营场景：{(sceneLabels.every(Boolean) && sceneLabels.join('、')) || '尚待核对'}</Line>
      {scenes.includes('web') && (
        <Notice>网站授权材料须根据网站备案主体核对；当前无法判断是否可免交，不自动生成授权材料。</Notice>
      )}
      {businessScope === 'digital_content' && (
        <>
          {inputs('businessAdditionDescription')}
          <Notice>
            数字内容须按实际类目核对行业资质；文字说明不能替代资质原件，也不改变数字内容的内购规则。
          </Notice>
        </>
      )}
      <Action
        title={openingIntentConfirmed ? '已确认所选经营范围及开户意愿' : '确认所选经营范围及开户意愿'}
        disabled={!businessScope}
        onPress={() =>
          section.edit((draft) => ({ ...draft, openingIntentConfirmed: !openingIntentConfirmed }))
        }
      />
      <Notice>本机空白字段不代表原申请为空，不会清除原资料；完整材料与审核结果仍需逐项核对。</Notice>
    </SectionCard>
  );
}
