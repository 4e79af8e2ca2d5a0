/*
 * Defines what a check can report and the collector that its steps write to. createFindings makes
 * one `preparation` and returns functions that all change that same object, so a step needs no
 * return value to report something. A material is recorded first and may then raise an issue of
 * its own, depending on its state. Values are added to the secure application through `prepare`,
 * which also marks their section.
 */
import type { JsonRecord } from '../../../../core/json';

const SECTION_LABELS = {
  contact: '联系人与开户行',
  identity: '负责人证件与经营资料',
  ubo: '最终受益人',
  supporting: '其他办理材料',
};
type SectionKey = keyof typeof SECTION_LABELS;
/**
 * The sections of a preparation, and so the lines on the screen, come in this order.
 */
const SECTIONS: SectionKey[] = ['contact', 'identity', 'ubo', 'supporting'];

export interface PreparationIssue {
  group: SectionKey | 'source' | 'original';
  field: string;
  /**
   * A save plan can leave out `unverified` issues for documents that the platform has. Of the
   * other kinds it leaves out only the closing issue.
   */
  kind: 'invalid' | 'contract' | 'pending' | 'missing' | 'unverified';
  message: string;
}

export interface PreparationMaterial {
  field: string;
  label: string;
  required: boolean | 'unknown';
  /** How many files on the phone are bound to it. */
  count: number;
  state:
    | 'missing'
    | 'server_reuse_unverified'
    | 'reserved'
    | 'local'
    | 'not_applicable'
    | 'requirement_unknown';
}

export interface MerchantSecurePreparation {
  /**
   * The literal types of this and the next member keep a preparation from ever passing as a
   * submission: assigning true or a payload wouldn't compile.
   */
  readyForSubmission: false;
  submissionPayload: null;
  /** What has passed its check. */
  partial: {
    contactType: 'legal_representative';
    secureApplication: JsonRecord;
    expectedDraftRevision?: string;
    merchantShortName?: string;
    businessScope?: string;
    openingIntentConfirmed?: boolean;
  };
  sections: { key: SectionKey; label: string; prepared: boolean }[];
  issues: PreparationIssue[];
  materials: PreparationMaterial[];
}

/** The field of an issue or a material that lies in the secure application. */
export const secure = (path: string): string => `secureApplication.${path}`;

/** No text in it, however deep, holds a control character. */
export const isClean = (value: unknown): boolean =>
  typeof value === 'string' ? !/[^ -~\x80-\uffff]/.test(value) : Object.values(value ?? {}).every(isClean);

/** Collects what the steps of one check find, in the order in which they find it. */
export function createFindings() {
  const preparation: MerchantSecurePreparation = {
    readyForSubmission: false,
    submissionPayload: null,
    partial: { contactType: 'legal_representative', secureApplication: { sales: {} } },
    sections: SECTIONS.map((key) => ({ key, label: SECTION_LABELS[key], prepared: false })),
    issues: [],
    materials: [],
  };

  function issue(
    group: PreparationIssue['group'],
    field: string,
    kind: PreparationIssue['kind'],
    message: string,
  ): void {
    preparation.issues.push({ group, field, kind, message });
  }

  function material(
    field: string,
    label: string,
    required: PreparationMaterial['required'],
    state: PreparationMaterial['state'],
    count = 0,
  ): void {
    // The entry is added whatever its state, so the list of materials also shows those that raise
    // no issue.
    preparation.materials.push({ field, label, required, count, state });
    const add = (kind: PreparationIssue['kind'], message: string) =>
      issue('supporting', field, kind, message);
    // From here the state comes before `required`: an optional file that is `local` still raises
    // `unverified`. A `missing` material raises `missing` if required, `contract` if that is
    // unknown, and nothing if it is optional.
    if (state === 'not_applicable') return;
    if (state === 'server_reuse_unverified')
      add('unverified', `${label}已有原认证记录，办理时仍须服务端核验可用性。`);
    else if (state === 'reserved' || state === 'local')
      add('unverified', `${label}仅已关联或预留上传，尚无当前原主体的服务端核验凭证。`);
    else if (required === 'unknown') add('contract', `${label}的适用条件尚未由服务端确认。`);
    else if (required) add('missing', `尚缺${label}及对应服务端核验凭证。`);
  }

  return {
    preparation,
    issue,
    material,
    unreadable: (key: SectionKey) =>
      issue(
        key,
        key,
        'invalid',
        `${SECTION_LABELS[key]}本机记录无法读取或原主体绑定不符，请保留原记录核对。`,
      ),
    /** A section has passed, and adds this to the secure application. */
    prepare(key: SectionKey, members?: object): void {
      // The merge is shallow: a member given here replaces one of the same name as a whole, and
      // the initial empty `sales` stays unless a section brings its own. Without members only the
      // mark below is set.
      Object.assign(preparation.partial.secureApplication, members);
      for (const section of preparation.sections) if (section.key === key) section.prepared = true;
    },
  };
}
export type Findings = ReturnType<typeof createFindings>;
