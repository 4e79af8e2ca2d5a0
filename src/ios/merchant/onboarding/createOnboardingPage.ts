import type { Operation } from '../../../core/currentness/createOperations';
import { createPageWork } from '../../../core/currentness/createPageWork';
import { isSameJsonText } from '../../../core/json';
import { isAccessRefusal, isAuthenticationError } from '../../../core/request/apiError';
import { readFailure } from '../../failureSentences';
import { pickDocument } from '../../uploads/pickDocument';
import {
  inspectMerchantMaterial,
  type MerchantMaterialFile,
  merchantMaterialTypes,
} from './material/inspectMerchantMaterial';
import { MerchantMaterialAccessError, uploadMerchantMaterial } from './material/uploadMerchantMaterial';
import {
  isAccessGone,
  type MerchantContext,
  MerchantReadScopeError,
  verifyMerchantAccess,
} from './merchantAccess';
import { type MerchantCapabilitiesReply, readMerchantCapabilities } from './merchantCapabilities';
import {
  emptyMerchantDraft,
  followSubject,
  type MaterialStage,
  type MerchantDraft,
  type MerchantDraftMaterial,
  merchantDraftStorage,
} from './merchantDraft';
import { type MerchantForm, validateMerchantForm } from './merchantForm';
import { type MerchantJourney, readMerchantJourney } from './merchantJourney';

export interface OnboardingState {
  draft: MerchantDraft;
  /** The draft as it was last read from the phone or written to it. */
  saved: MerchantDraft;
  loaded: boolean;
  journey: MerchantJourney | null;
  capabilities: MerchantCapabilitiesReply | null;
  owner: boolean;
  unsavedSections: Record<string, boolean>;
  picked: MerchantMaterialFile | null;
  stage: MaterialStage | 'selected' | null;
  progress: number;
}

/** Beside the base form's buttons, since the page's own line is several screens above them. */
export const BASE_FORM = 'baseForm';

const asSaved = (draft: MerchantDraft) => ({ draft, saved: draft });

export function createOnboardingPage(context: MerchantContext, uploadsEnabled: boolean) {
  const store = merchantDraftStorage(context);
  const page = createPageWork<OnboardingState>(
    {
      ...asSaved(emptyMerchantDraft(context)),
      loaded: false,
      journey: null,
      capabilities: null,
      owner: false,
      unsavedSections: {},
      picked: null,
      stage: null,
      progress: 0,
    },
    {
      sentenceFor: readFailure('本次准备尚未完成，资料不会自动提交微信'),
      begin: () => void load(),
      end() {
        noteInterruption();
        show(null);
      },
    },
  );
  const { state, change } = page;
  const answerBaseForm = (sentence: string, failed = false) =>
    page.say(sentence, { failed, place: BASE_FORM });
  // The section panels go away with every reload, so what was typed in them waits here. It goes with the right.
  const unkeptSections = new Map<string, string>();
  let unkeptFor = '';

  /** A file is picked for one merchant profile, and doesn't pass on to another. */
  function show(
    journey: MerchantJourney | null,
    capabilities: OnboardingState['capabilities'] = null,
    owner = false,
  ) {
    const before = state();
    if (before.journey?.merchantProfile?.id !== journey?.merchantProfile?.id) {
      change({ picked: null, stage: before.draft.material && before.stage });
    }
    if (journey) {
      const subject = JSON.stringify([
        owner,
        journey.merchantProfile?.id,
        journey.merchantProfile?.subjectType,
      ]);
      if (subject !== unkeptFor) unkeptSections.clear();
      unkeptFor = subject;
    }
    const follow = (draft: MerchantDraft) => followSubject(draft, journey?.merchantProfile);
    change({ journey, capabilities, owner, draft: follow(before.draft), saved: follow(before.saved) });
  }

  /** An upload that had begun is over, unless the file has arrived. */
  function noteInterruption(): void {
    const { draft, stage } = state();
    if (draft.material?.pending && stage !== 'awaiting_verification') change({ stage: 'interrupted' });
  }

  function dropOwnerView(error: unknown): void {
    if (isAccessGone(error)) unkeptSections.clear();
    show(null);
    change({ picked: null });
  }

  async function readDeviceRecord(isCurrent: () => boolean): Promise<void> {
    try {
      const draft = await store.read();
      if (!isCurrent()) return;
      const material = draft?.material ?? null;
      const stage = material && (material.stage === 'awaiting_verification' ? material.stage : 'interrupted');
      change({ loaded: true, ...(draft && { ...asSaved(draft), stage }) });
    } catch {
      if (isCurrent()) page.say('本机准备资料暂时无法读取，仍可查看申请状态；请稍后重试', { failed: true });
    }
  }

  const readAll: Operation = async ({ signal, isCurrent }) => {
    show(null);
    if (!state().loaded) await readDeviceRecord(isCurrent);
    try {
      const journey = await readMerchantJourney(context, signal);
      const capabilities = await readMerchantCapabilities(context, signal).catch((error: unknown) => {
        if (isAuthenticationError(error)) throw error;
        return null;
      });
      const { membershipRole } = await verifyMerchantAccess(context, signal);
      if (isCurrent()) show(journey, capabilities, membershipRole === 'owner');
    } catch (error) {
      if (isCurrent() && isAccessGone(error)) dropOwnerView(error);
      throw error;
    }
  };

  function load(): Promise<void> {
    page.stop();
    return page.run(readAll, (error) =>
      error instanceof MerchantReadScopeError
        ? error.message
        : readFailure('商家办理资料暂时无法读取，请稍后重试')(error),
    );
  }

  /** Runs a step of the owner's after a fresh proof that they are. */
  async function action(step: Operation): Promise<void> {
    if (!state().owner || !state().loaded) return;
    await page.run(async (running) => {
      let isOwner = false;
      try {
        await verifyMerchantAccess(context, running.signal, true);
        isOwner = true;
        return running.isCurrent() ? await step(running) : undefined;
      } catch (error) {
        if (!running.isCurrent()) return;
        if (!isOwner || isAccessRefusal(error) || error instanceof MerchantMaterialAccessError)
          dropOwnerView(error);
        noteInterruption();
        throw error;
      }
    });
  }

  async function preserve(isCurrent = page.isShown): Promise<void> {
    const { draft } = state();
    await store.write(draft);
    if (isCurrent()) change({ saved: draft });
  }

  const upload: Operation = async ({ signal, isCurrent }) => {
    const { picked, draft, journey } = state();
    if (!picked) return;
    const { fileName, mimeType, byteSize } = picked;
    const merchantProfileId = journey?.merchantProfile?.id || undefined;
    const intent: MerchantDraftMaterial = {
      fileName,
      pending: true,
      reference: null,
      expiresAt: null,
      stage: 'authorizing',
      fileInfo: { fileName, mimeType, byteSize },
      merchantProfileId,
    };
    change({ draft: { ...draft, material: intent } });
    await preserve(isCurrent);
    const result = await uploadMerchantMaterial(picked, context, signal, uploadsEnabled, {
      current: isCurrent,
      merchantProfileId,
      onStage: (stage) => isCurrent() && change({ stage }),
      onProgress: (progress) => change({ progress }),
    });
    const material = { ...intent, ...result };
    await store.write({ ...draft, material });
    // After a stop the owner may have typed on, so only the material is taken over.
    change(
      isCurrent()
        ? { ...asSaved({ ...draft, material }), picked: null }
        : { draft: { ...state().draft, material }, stage: material.stage },
    );
    return '材料已传送，等待核验；暂不可查询核验结果，尚未提交申请，也不会自动提交';
  };

  return {
    ...page.view,
    isShown: page.isShown,
    unkeptSections,
    isDirty(): boolean {
      const { draft, saved, journey, unsavedSections } = state();
      const hasTypedSection = journey
        ? Object.values(unsavedSections).includes(true)
        : unkeptSections.size > 0;
      return hasTypedSection || !isSameJsonText(draft, saved);
    },
    load,
    dropOwnerView,
    preserve: () => preserve(),
    /** Keeps the form again, which now holds a subject that the platform has too. */
    async subjectSaved(): Promise<void> {
      await load();
      if (state().journey) await preserve().catch(() => {});
    },
    edit(fields: Partial<MerchantForm>): void {
      const { draft } = state();
      change({ draft: { ...draft, form: { ...draft.form, ...fields } } });
    },
    reportSection(name: string, isUnsaved: boolean): void {
      const { unsavedSections } = state();
      if (!!unsavedSections[name] !== isUnsaved)
        change({ unsavedSections: { ...unsavedSections, [name]: isUnsaved } });
    },
    check(): void {
      try {
        validateMerchantForm(state().draft.form);
        answerBaseForm('基础资料已完成本机检查；完整微信材料仍须核对，不代表审核通过');
      } catch (error) {
        answerBaseForm(readFailure('请填写完整基础资料')(error), true);
      }
    },
    saveLocal: () =>
      action(async ({ isCurrent }) => {
        await preserve(isCurrent);
        answerBaseForm('商家准备资料已保留在本机，未提交平台或微信审核');
      }),
    clear: () =>
      action(async ({ isCurrent }) => {
        await store.clear();
        const empty = { ...emptyMerchantDraft(context), subject: state().draft.subject };
        if (isCurrent()) change({ ...asSaved(empty), picked: null, stage: null });
        answerBaseForm('本机准备资料已清除，已有商家申请未改变');
      }),
    pick: () =>
      action(async ({ isCurrent }) => {
        const chosen = await pickDocument(merchantMaterialTypes, { copyToCache: true });
        if (!chosen || !isCurrent()) return;
        const picked = await inspectMerchantMaterial(chosen);
        if (isCurrent()) change({ picked, stage: 'selected', progress: 0 });
        return '材料已在本机选择，尚未上传';
      }),
    async upload(): Promise<void> {
      if (uploadsEnabled && state().picked && !state().draft.material?.pending) await action(upload);
    },
    cancel(): void {
      page.stop();
      change({ picked: null, ...(state().stage !== 'awaiting_verification' && { stage: 'interrupted' }) });
      page.say('本次准备已取消，尚未确认的材料不会自动重新上传');
    },
  };
}

export type OnboardingPage = ReturnType<typeof createOnboardingPage>;
