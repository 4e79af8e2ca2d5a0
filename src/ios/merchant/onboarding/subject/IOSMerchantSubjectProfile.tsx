/*
 * Lets a merchant's owner reuse the verified subject, check it on the phone and save it as a
 * platform draft. The hook wraps the shared saving panel: local steps go through one helper that
 * turns errors into sentences, and requests go through another that sorts out lost access and
 * reads the journal again. A save follows a fixed order of check, confirmation, preserving the
 * form, sending and telling the parent. Consent is tied to the form as it was on the screen, so a
 * change at any point before sending stops the save. The component draws the panel's state and
 * disables the buttons that it rules out.
 */
import type { Operation } from '../../../../core/currentness/createOperations';
import { isConfirmed } from '../../../../core/isConfirmed';
import { userStatusLabel } from '../../../../core/messages/userFacing';
import { isAccessRefusal } from '../../../../core/request/apiError';
import { PRODUCTION_WEB_ORIGIN } from '../../../../core/settings';
import { links } from '../../../../platform/links';
import { Card, Notice, SectionTitle, TextLine } from '../../../../ui/widgets';
import { readFailure } from '../../../failureSentences';
import { MessageLine, StepButton } from '../../../pageParts';
import type { MerchantForm } from '../merchantForm';
import type { MerchantJourney } from '../merchantJourney';
import { type SavingPanelProps, useSavingPanel } from '../useSavingPanel';
import { merchantSubjectWriteEnabled, queryMerchantSubject, saveMerchantSubject } from './subjectClient';
import { MerchantSubjectAccessError, MerchantSubjectError, merchantSubjectJournal } from './subjectJournal';
import { adoptMerchantSubject, merchantSubjectSource, prepareMerchantSubject } from './subjectRules';

interface SubjectProps extends SavingPanelProps<MerchantForm> {
  journey: MerchantJourney;
  onSaved: () => void;
}

/**
 * Messages of this error class are written for the owner. Other errors give null, so that the
 * caller falls back on its own sentence.
 */
const ownSentence = (error: unknown) => (error instanceof MerchantSubjectError ? error.message : null);

function useSubjectPanel(props: SubjectProps) {
  const { context, journey, fields } = props;
  // The basis is a text of the platform's state. When a refreshed journey gives another text, the
  // panel starts afresh and the consent given before no longer counts.
  const panel = useSavingPanel(props, {
    basis: merchantSubjectSource(journey),
    journalOf: merchantSubjectJournal,
    unreadable: '原主体保存记录无法读取，请保留记录并联系支持',
    sentenceFor: (error) =>
      ownSentence(error) ?? readFailure('主体资料操作未完成，请查询当前平台主体后核对')(error),
  });
  const { say, consented, isUnchanged } = panel;

  /** A step that neither stores nor sends. Answers whether it passed. */
  function passes(step: () => unknown, failure: string, success?: string): boolean {
    try {
      step();
      if (success) say(success);
      return true;
    } catch (error) {
      // The step must be synchronous, since a promise that it returned would reject outside this
      // try.
      say(ownSentence(error) ?? failure, { failed: true });
      return false;
    }
  }

  // Wraps an operation so that its failure leaves the panel in a known state. The order matters:
  // an outdated run is dropped first, then lost access goes to the parent, and what remains is
  // rethrown for the panel to show.
  const watched =
    (operation: Operation): Operation =>
    (running) =>
      operation(running).catch(async (error: unknown) => {
        if (!running.isCurrent()) return;
        // Has to come before the general case, because the access error is also a
        // MerchantSubjectError and would otherwise end up as a mere sentence.
        if (isAccessRefusal(error) || error instanceof MerchantSubjectAccessError)
          return props.onAccessLost(error);
        // A failed save may have left a pending record, and reading it again brings up the notice
        // and blocks another save. If the journal can't be read, it counts as not loaded, which
        // blocks saving too. The first error is still the one reported.
        await panel.readJournal().catch(panel.forgetJournal);
        throw error;
      });

  const submit: Operation = async ({ signal, isCurrent }) => {
    // Also handed to saveMerchantSubject as its isCurrent, so an edit of the form during the
    // checks there stops the request.
    const isWanted = () => isCurrent() && isUnchanged();
    // The form is kept on the phone before the request. If that fails, the error ends the
    // operation and nothing is sent.
    await props.onPreserve();
    if (!isWanted()) return;
    await saveMerchantSubject(context, journey, fields, consented, signal, isWanted);
    // One consent covers one save. The next needs a new one even if the form stays the same.
    panel.setConsented(false);
    say('主体资料草稿已保存，继续补齐下方开户资料；尚未提交微信审核');
    props.onSaved();
  };

  // Picks the warning by comparing subject types. With a saved enterprise and a form that says
  // institution, the owner is told that the prepared application becomes void. Without a profile
  // the form is compared with itself, so the plain text appears.
  async function ask(): Promise<boolean> {
    const { subjectType } = journey.merchantProfile ?? fields;
    const consequence =
      subjectType === fields.subjectType
        ? '主体全称、证件和同名结算账户由服务端复用已通过的实名认证资料。本次仅保存平台主体草稿，不提交微信审核。'
        : '主体类型变化会使原微信申请草稿及加密资料失效，需要重新准备。仅保存平台主体草稿，不提交微信审核。';
    const yes = { text: '确认保存主体草稿' };
    // The form or the journey can change while the dialog is open, so a yes counts only if both
    // are still what was asked about.
    return (await isConfirmed('保存已认证主体资料草稿？', consequence, yes, '继续核对')) && isUnchanged();
  }

  // Returns a step for passes to run. The intent it builds is dropped, because saveMerchantSubject
  // prepares its own.
  const prepare = (isAgreed: boolean) => () => prepareMerchantSubject(journey, context, fields, isAgreed);

  return {
    ...panel,
    open: (path: string, failure: string) =>
      links.open(PRODUCTION_WEB_ORIGIN + path).catch(() => say(failure, { failed: true })),
    adopt() {
      // The rules throw before onAdopt is reached, so a refused adoption leaves the form as it
      // was.
      const adopt = () => props.onAdopt(adoptMerchantSubject(journey, context, fields));
      passes(adopt, '认证主体暂不可引用', '已引用认证主体类别及原主体资料，请在下方核对本次补充内容');
    },
    check() {
      passes(
        prepare(true),
        '请核对主体资料',
        '主体资料已完成本机检查，保存前仍须确认协议；不代表微信审核通过',
      );
    },
    async save() {
      // The form is checked with the actual consent first, so the owner isn't asked to confirm a
      // save that would be refused anyway.
      if (passes(prepare(consented), '请先核对主体资料')) await panel.askAndRun(ask, watched(submit));
    },
    query: () =>
      panel.run(
        watched(async ({ signal }) => {
          const profile = await queryMerchantSubject(context, signal);
          if (!profile) return '当前平台尚无主体资料；查询结果不代表可以重发原保存。';
          // Reading the profile doesn't settle a pending save, since it can't tell which request
          // put the data there. The sentence says so instead of lifting the block.
          const tail = panel.pending
            ? '原保存结果仍待核实，请保留原记录并联系支持。'
            : '此查询没有保存资料或提交审核。';
          return `当前平台主体：${profile.legalName}；主体状态：${userStatusLabel(profile.status)}。${tail}`;
        }),
      ),
  };
}

/**
 * Saving needs an idle panel, a journal that has been read, no pending save, consent and an open
 * write flag. An unread journal counts against it because it may hold a pending save.
 */
export function IOSMerchantSubjectProfile(props: SubjectProps) {
  const panel = useSubjectPanel(props);
  const { isIdle, pending, consented } = panel;
  const { merchantProfile: profile, merchantVerification } = props.journey;
  // A verification that belongs to another account is treated as none, so neither its status nor
  // its masked name and account appear.
  const verification = merchantVerification?.userId === props.context.accountId ? merchantVerification : null;
  const maySave = merchantSubjectWriteEnabled();

  return (
    <Card>
      <SectionTitle>复用已认证主体</SectionTitle>
      <TextLine>主体实名认证：{verification ? userStatusLabel(verification.status) : '尚未核实'}</TextLine>
      {verification && (
        <>
          <TextLine>认证主体：{profile?.legalName || verification.legalNameMasked}</TextLine>
          <TextLine>
            同名结算账户：{profile?.settlementAccountMasked || verification.payoutAccountMasked}
          </TextLine>
          <Notice>
            {verification.documents.businessLicense
              ? '主体资格证件已留存，无需重复上传。'
              : '主体资格证件待补全，请先办理主体实名认证。'}
          </Notice>
        </>
      )}
      <Notice>
        使用当前账号已认证的经营主体。主体全称、登记编号、证件和结算账号由服务端复用；下方仅补充负责人姓名、注册／经营地址及账户类型。
      </Notice>
      <Notice>
        主体实名认证将打开正式站已有表单，请使用同一Zentrova通行证；完成后返回本页刷新办理状态。
      </Notice>
      <StepButton
        title="前往主体实名认证"
        disabled={!isIdle}
        onPress={() => panel.open('/earnings/verification', '主体实名认证页面暂时无法打开，请稍后重试')}
      />
      <StepButton title="引用已认证主体" disabled={!isIdle} onPress={() => panel.adopt()} />
      <StepButton title="检查主体资料" disabled={!isIdle} onPress={() => panel.check()} />
      <StepButton
        title="查看商户协议"
        disabled={!isIdle}
        onPress={() => panel.open('/management/merchant/agreements', '商户协议暂时无法打开，请稍后重试')}
      />
      <StepButton
        title={`同意商户入网及结算协议 · ${consented ? '已选' : '未选'}`}
        disabled={!isIdle || pending}
        onPress={() => panel.setConsented(!consented)}
      />
      <Notice>请确认资料真实有效，并同意申请开通微信支付商户及交易手续费、退款、分账和结算规则。</Notice>
      {!maySave && <Notice>主体资料保存暂未开放，可继续保留本机准备资料。</Notice>}
      {pending && (
        <Notice>
          原主体保存结果待核对。查询仅展示当前平台资料，不能证明原保存完成，不会自动重发或创建申请。
        </Notice>
      )}
      <StepButton
        title="保存主体资料草稿"
        variant="dark"
        disabled={!(isIdle && panel.loaded && !pending && consented && maySave)}
        onPress={() => panel.save()}
      />
      <StepButton title="查询当前平台主体" disabled={!isIdle} onPress={panel.query} />
      <MessageLine {...panel} />
    </Card>
  );
}
