import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';

export type DraftFields = Record<string, string>;
export type DraftAction = 'save' | 'preview' | 'submit' | 'recover';

/** A write that is drafted on the phone, previewed, sent once and then proved. */
export interface DraftClient<Plan, Proof> {
  read: () => Promise<{ fields: DraftFields; pending: boolean } | null>;
  save: (fields: DraftFields) => Promise<unknown>;
  preview: (fields: DraftFields) => Promise<Plan>;
  submit: (fields: DraftFields) => Promise<Proof>;
  /** Null when nothing was pending. */
  recover: () => Promise<Proof | null>;
}

interface DraftFormOptions<Plan, Proof, Extra> {
  client: DraftClient<Plan, Proof>;
  isCurrent: () => boolean;
  /** The form's own further state, as it is before each load. */
  extra: Extra;
  /** What else the form needs before it counts as loaded. */
  loadExtra?: (signal: AbortSignal) => Promise<Partial<Extra>>;
  /** The inputs for these stored ones; a fresh form has none stored. */
  inputsFor: (stored: DraftFields) => DraftFields;
  loadFailure: (error: unknown) => string;
  failure: (error: unknown, action: DraftAction, pending: boolean) => string;
  confirmed: (proof: Proof) => string;
  onConfirmed: () => void;
  /** Outlives the form, so that the next one shows what was typed into this one. */
  typed?: { fields: DraftFields | null };
}

interface DraftFormState<Plan, Extra> {
  fields: DraftFields;
  loaded: boolean;
  busy: boolean;
  pending: boolean;
  /** What waits for the member's confirmation. */
  plan: Plan | null;
  message: string;
  extra: Extra;
}

/** The state of a card over a `DraftClient`. Whether it's pending always follows the stored record. */
export function createDraftForm<Plan, Proof, Extra>(options: DraftFormOptions<Plan, Proof, Extra>) {
  const { client, isCurrent, inputsFor, extra, typed = { fields: null } } = options;
  const unloaded = () => ({
    fields: typed.fields ?? {},
    loaded: false,
    busy: false,
    pending: false,
    plan: null,
    message: '',
    extra,
  });
  const view = createViewState<DraftFormState<Plan, Extra>>(unloaded());
  const { change, getSnapshot } = view;
  const loading = createLatestRequest();

  async function load(): Promise<void> {
    if (!isCurrent()) return;
    const signal = loading.begin();
    const holds = () => !signal.aborted && isCurrent();
    change(unloaded());
    try {
      const draft = await client.read();
      if (!holds()) return;
      const pending = draft?.pending ?? false;
      const unsent = pending ? null : typed.fields;
      change({ fields: unsent ?? inputsFor(draft?.fields ?? {}), pending });
      const more = await options.loadExtra?.(signal);
      if (holds()) change({ loaded: true, extra: { ...extra, ...more } });
    } catch (error) {
      if (holds()) change({ message: options.loadFailure(error) });
    }
  }

  async function perform(action: DraftAction, fields: DraftFields) {
    if (action === 'preview') return { shown: { plan: await client.preview(fields) } };
    if (action === 'save') return client.save(fields).then(() => ({ shown: { message: '草稿已保存' } }));
    const proof = await (action === 'submit' ? client.submit(fields) : client.recover());
    if (proof === null) return { shown: {} };
    return { shown: { fields: inputsFor({}), plan: null, message: options.confirmed(proof) }, isDone: true };
  }

  const isPending = () =>
    client.read().then(
      (draft) => draft?.pending ?? false,
      () => true,
    );

  async function run(action: DraftAction): Promise<void> {
    const { busy, loaded, fields } = getSnapshot();
    if (busy || !loaded || !isCurrent()) return;
    change({ busy: true, message: '' });
    // The preview has stored it. After the submission it would invite the member to send it again.
    if (action === 'submit') typed.fields = null;
    const outcome = await perform(action, fields).catch((error: unknown) => ({ error }));
    const pending = await isPending();
    if (!isCurrent()) return;
    const shown =
      'error' in outcome ? { message: options.failure(outcome.error, action, pending) } : outcome.shown;
    change({ ...shown, pending, busy: false });
    if ('isDone' in outcome) options.onConfirmed();
  }

  return {
    ...view,
    open() {
      void load();
      return loading.abort;
    },
    reload: () => void load(),
    run: (action: DraftAction) => void run(action),
    edit(key: string, value: string): void {
      typed.fields = { ...getSnapshot().fields, [key]: value };
      change({ fields: typed.fields });
    },
    dropPlan: () => change({ plan: null }),
  };
}
