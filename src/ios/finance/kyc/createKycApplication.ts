/*
 * Runs the identity application behind the page: loading, editing, picking and sending materials,
 * checking, submitting and recovering a request. The form lives in memory, while the metadata
 * store and request journal keep what must outlast the page. A successful check yields a
 * `readyToken`, which submission requires and which any later edit clears. After each wait the
 * code asks whether it is still current before changing state. An earlier request is recovered by
 * its kept id instead of being replaced by a new one.
 */
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import type { Operation, RunningOperation } from '../../../core/currentness/createOperations';
import { createPageWork } from '../../../core/currentness/createPageWork';
import type { FinancialSession } from '../../../core/finance/financialRequest';
import { pickDocument } from '../../uploads/pickDocument';
import { inspectAgain, inspectKycMaterial, kycPickerTypes } from './inspectKycMaterial';
import {
  type KycChoice,
  type KycFields,
  type KycMaterialKind,
  type KycSubmissionBody,
  prepareKycBody,
  requiredKycMaterials,
  validateKycFields,
} from './kycFields';
import { kycMetadataStore, preparedRecord } from './kycMetadataStore';
import { kycMode, kycProfileIdentity, readKycProfile } from './kycProfile';
import { kycRequestJournal } from './kycRequestJournal';
import {
  freshForm,
  isEditable,
  mayRequestChange,
  outcomeSentence,
  restoredFields,
  stateAfter,
  unreadKyc,
  unticked,
} from './kycState';
import {
  type KycSubmissionOutcome,
  readKycSubmissionContext,
  recoverKycApplication,
  submitKycApplication,
} from './kycSubmission';
import { uploadKycMaterial } from './uploadKycMaterial';

export interface KycSwitches {
  protocolEnabled: boolean;
  materialUploadsEnabled: boolean;
}

/** No text of the server's is ever shown here: it could repeat what the member has typed. */
const FAILURES = {
  load: '实名资料或本机准备状态读取失败，当前不能编辑，请重新读取。',
  choose: '材料暂时无法读取，或类型、内容、大小不符。请在本机选择不超过20MiB的原始JPG、PNG或PDF。',
  upload: '材料传送结果尚未确认，已停止本次处理；请联系平台核对原材料，系统不会自动重传。',
  check: '资料核对未通过，请检查所需材料、有效期、当前账号及审核状态后再核对。',
  submit: '本次提交或原请求记录尚未确认，请保留本机状态并核对原申请；不会自动再次提交。',
  recover: '原请求核对尚未完成，原编号仍保留，请勿重新申请。',
};

export function createKycApplication(scope: FinancialSession, switches: KycSwitches) {
  const { protocolEnabled, materialUploadsEnabled } = switches;
  const metadata = kycMetadataStore(scope);
  const journal = kycRequestJournal(scope);
  const loading = createLatestRequest();
  // Both callbacks use `change`, which is assigned only after this call returns, so they must not
  // run during construction. Ending the page aborts the load and resets the state, which removes
  // typed values and picked files.
  const page = createPageWork(unreadKyc(), {
    sentenceFor: () => FAILURES.recover,
    begin: () => void load(),
    end() {
      loading.abort();
      change(unreadKyc());
    },
  });
  const { state, change, say } = page;

  const warn = (sentence: string) => say(sentence, { failed: true });
  const isIdle = () => page.isShown() && !state().busy;
  const canEdit = () => isIdle() && isEditable(state());
  // Looks at the state again when the step starts, so a second press during a running step does
  // nothing. The failure sentence depends on the step and not on the error.
  const run = async (step: keyof typeof FAILURES, operation: Operation) =>
    canEdit() ? page.run(operation, () => FAILURES[step]) : undefined;

  // Uses the profile on display unless given one; `verify` passes the profile it has just read.
  function prepareBody(profile = state().profile): KycSubmissionBody {
    const { fields, uploads, changeRequested } = state();
    return prepareKycBody(fields, uploads, profile, changeRequested, scope.accountId);
  }

  const readProfile = async ({ signal, isCurrent }: RunningOperation) =>
    protocolEnabled
      ? readKycSubmissionContext(scope, signal, isCurrent)
      : { profile: await readKycProfile(scope, signal, isCurrent), profileToken: null };

  async function load(): Promise<void> {
    const signal = loading.begin();
    // A newer load or leaving the page makes this false, so an older answer cannot overwrite newer
    // state.
    const isCurrent = () => !signal.aborted && page.isShown();
    change(unreadKyc());
    say('');
    try {
      // Both local records are needed. If either read fails, the form stays unloaded and only the
      // failure sentence appears.
      const [kept, pendingRequest] = await Promise.all([metadata.read(), journal.read()]);
      if (!isCurrent()) return;
      // Set before the network is asked, so the pending request remains visible even if its
      // recovery or the profile read fails.
      change({ pendingRequest });
      if (pendingRequest && protocolEnabled) {
        const outcome = await recoverKycApplication(scope, pendingRequest, signal, isCurrent, false, true);
        if (isCurrent()) change(stateAfter(outcome, state()));
      }
      const read = await readProfile({ signal, isCurrent });
      if (!isCurrent()) return;
      change({
        ...read,
        fields: restoredFields(read.profile, kept),
        submissionUnknown: kept?.submissionUnknown ?? false,
        uncertain: kept?.materialUncertain ?? [],
        loaded: true,
        storageReady: true,
      });
      if (kept?.hasPrivateDraft) {
        say('已恢复认证类型等准备状态。姓名、证件、账户及本机材料未保存，请重新填写和选择；协议须重新确认。');
      }
    } catch {
      if (isCurrent()) say(FAILURES.load);
    }
  }

  function edit(typed: Partial<KycFields>): void {
    if (!canEdit()) return;
    // Any edit cancels an earlier check, because the token vouched only for the values checked
    // then.
    change({ fields: { ...state().fields, ...typed }, readyToken: null });
    say('');
  }

  const choose = (kind: KycMaterialKind) =>
    run('choose', async ({ isCurrent }) => {
      change({ readyToken: null });
      const picked = await pickDocument(kycPickerTypes, { copyToCache: false });
      if (!picked || !isCurrent()) return;
      const file = await inspectKycMaterial(picked);
      if (!isCurrent()) return;
      const { selected, uploads } = state();
      // A new file replaces the chosen one and clears the upload of that kind, so the old upload
      // cannot be submitted in its place.
      change({ selected: { ...selected, [kind]: file }, uploads: { ...uploads, [kind]: undefined } });
      return '本机材料类型与内容已检查，尚未上传或提交平台审核。';
    });

  async function upload(kind: KycMaterialKind): Promise<void> {
    const { fields, selected, uploads, uncertain, profile, changeRequested } = state();
    const file = selected[kind];
    // A kind whose earlier sending has an unknown result is refused here, so it is not sent twice.
    if (!materialUploadsEnabled || !fields.agreementAccepted || !file || uncertain.includes(kind)) return;
    await run('upload', async ({ signal, isCurrent }) => {
      change({ readyToken: null });
      const sent = await uploadKycMaterial(file, kind, scope, signal, {
        enabled: materialUploadsEnabled,
        profile,
        changeRequested,
        current: isCurrent,
        async beforeInit() {
          await metadata.beginMaterial(kind, fields);
          // The doubt is stored on the device first and then shown. If sending fails afterwards,
          // the kind stays uncertain, also after a reload.
          if (isCurrent()) change({ uncertain: [...uncertain, kind] });
        },
        onProgress: (percent) => say(`正在传送私有材料：${percent}%`),
      });
      if (!isCurrent()) return;
      await metadata.completeMaterial(kind);
      // Puts back the list from before this upload. For example, [] became ["identity_front"]
      // during sending and is [] again now.
      if (isCurrent()) change({ uncertain, uploads: { ...uploads, [kind]: sent } });
      return '材料已传送，安全检测和平台审核尚未完成；这不表示认证通过。';
    });
  }

  async function verify(running: RunningOperation): Promise<string | void> {
    const { fields, selected, uploads, changeRequested, profile, profileToken } = state();
    change({ readyToken: null });
    // The profile is read afresh, because it may have changed on the server since the form was
    // loaded.
    const read = await readProfile(running);
    if (!running.isCurrent()) return;
    const isSame = protocolEnabled
      ? read.profileToken === profileToken
      : kycProfileIdentity(read.profile) === kycProfileIdentity(profile);
    if (!isSame || kycMode(read.profile, changeRequested) === 'readonly') {
      // Takes over the new profile and token but keeps the typed values; only the ticks are
      // withdrawn, so consent is given again for the new situation.
      change({ ...read, fields: unticked(fields) });
      return warn('实名状态或资料版本已变化，输入暂保留在本页，请重新核对并确认协议。');
    }
    const required = requiredKycMaterials(fields);
    for (const kind of required) {
      const file = selected[kind];
      if (!file) return warn(FAILURES.check);
      // A picked file was not copied, so it could have changed or vanished since it was chosen. A
      // failure here ends the check.
      await inspectAgain(file);
      if (!running.isCurrent()) return;
    }
    const isComplete = required.every((kind) => uploads[kind]);
    // The result is dropped on purpose: building the body shows now, rather than at submission,
    // whether it can be built.
    if (isComplete) prepareBody(read.profile);
    await metadata.write(preparedRecord(fields));
    if (!running.isCurrent()) return;
    // With the protocol switched off, or a required material not yet sent, the check ends without
    // a token, so submission stays locked.
    if (!isComplete || !protocolEnabled) {
      return warn('字段与本机材料已核对，已保留非敏感准备状态。材料传送不代表审核通过，当前尚不能提交认证。');
    }
    change({ readyToken: read.profileToken });
    return '本次资料已核对，请本人明确确认提交。受理仅表示进入平台审核。';
  }

  async function check(): Promise<void> {
    if (!canEdit()) return;
    const { fields, profile, changeRequested } = state();
    try {
      // Runs outside `run` so that its specific message reaches the member; inside, it would be
      // replaced by the general sentence for the step.
      validateKycFields(fields, profile, changeRequested);
    } catch (error) {
      return warn(error instanceof Error ? error.message : '请核对表单资料');
    }
    await run('check', verify);
  }

  async function applyOutcome(outcome: KycSubmissionOutcome, running: RunningOperation): Promise<void> {
    if (!running.isCurrent()) return;
    change({ ...stateAfter(outcome, state()), readyToken: null, submitting: false });
    say(outcomeSentence(outcome), { failed: outcome.kind !== 'receipt' });
    if (outcome.kind !== 'receipt') return;
    // The receipt is already shown, so a failed profile read is ignored and the older profile
    // stays on display.
    const read = await readProfile(running).catch(() => null);
    if (read && running.isCurrent()) change({ ...read, loaded: true });
  }

  async function submit(): Promise<void> {
    const { readyToken: profileToken, fields } = state();
    const { agreementAccepted } = fields;
    if (!profileToken || !agreementAccepted || !canEdit()) return;
    let body: KycSubmissionBody;
    try {
      // Built again from the current state, since a material may have expired after the check. A
      // failure withdraws the token before anything is sent.
      body = prepareBody();
    } catch {
      change({ readyToken: null });
      return warn('本次资料或材料有效期已变化，请重新核对后再提交。');
    }
    await run('submit', async (running) => {
      const { signal, isCurrent } = running;
      const submission = { body, profileToken, agreementAccepted };
      // Shows the reserved id while the submission is still running. With `submitting` set, the
      // page enables recovery even though it is busy.
      const onReserved = (id: string) => change({ pendingRequest: id, readyToken: null, submitting: true });
      try {
        const outcome = await submitKycApplication(scope, submission, signal, isCurrent, true, onReserved);
        await applyOutcome(outcome, running);
      } catch (failure) {
        // The failure may have come before or after the id was reserved, so the journal is asked
        // which request is pending. If it cannot be read, storage is marked as not ready.
        const found = await journal.read().then(
          (pendingRequest) => ({ pendingRequest }),
          () => ({ storageReady: false }),
        );
        if (isCurrent()) change({ ...found, submitting: false });
        throw failure;
      }
    });
  }

  async function recover(): Promise<void> {
    const { pendingRequest, submitting } = state();
    if (!protocolEnabled || !pendingRequest) return;
    // A running submission is stopped first, so that it and the recovery do not both handle the
    // same request.
    if (submitting) page.stop();
    await page.run(async (running) => {
      const { signal, isCurrent } = running;
      // A load still under way could otherwise finish later and overwrite the outcome of the
      // recovery.
      loading.abort();
      change({ submitting: false });
      const outcome = await recoverKycApplication(scope, pendingRequest, signal, isCurrent, true, true);
      await applyOutcome(outcome, running);
    });
  }

  return {
    ...page.view,
    // Needs only an idle page, not an editable one, so a profile under review can be read again.
    reload: async () => (isIdle() ? load() : undefined),
    stop: page.stop,
    edit,
    /** Another kind of application needs its own materials, and a new consent. */
    switchTo(choice: Partial<KycChoice>): void {
      if (!canEdit()) return;
      // Materials and ticks are cleared before the new choice is applied; `edit` then also clears
      // the token.
      change({ fields: unticked(state().fields), selected: {}, uploads: {} });
      edit(choice);
    },
    requestChange(): void {
      if (!isIdle() || !mayRequestChange(state())) return;
      change(freshForm(state().profile, true));
      say('');
    },
    choose,
    upload,
    check,
    submit,
    recover,
  };
}

export type KycApplication = ReturnType<typeof createKycApplication>;
