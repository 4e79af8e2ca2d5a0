export const FIELD_TYPE_LABELS = {
  text: '短文本',
  textarea: '长文本',
  select: '下拉选择',
  radio: '单选',
  checkbox: '多选',
} as const;
export type FieldType = keyof typeof FIELD_TYPE_LABELS;

export const isChoiceType = (type: FieldType): boolean => type !== 'text' && type !== 'textarea';

export const ACTIVITY_MODES = ['offline', 'online'] as const;
export const MAX_TICKETS = 10;
export const MAX_FIELDS = 20;
export const MAX_OPTIONS = 20;
export const MAX_CAPACITY = 100_000;
export const MAX_PRICE_MINOR = 100_000_000;

/** One question of the registration form. */
export interface RegistrationField {
  key: string;
  label: string;
  type: FieldType;
  required: boolean;
  placeholder: string;
  options: string[];
}

export interface DraftTicket {
  /** Only a ticket type that exists on the server has one. */
  id?: string;
  name: string;
  /** In yuan. */
  price: string;
  capacity: string;
}

/** The form of an activity, with its texts as they were typed. */
export interface ActivityDraft {
  title: string;
  description: string;
  /** Empty when there is no poster. */
  posterUrl: string;
  mode: (typeof ACTIVITY_MODES)[number];
  location: string;
  startsAt: string;
  endsAt: string;
  registrationEndsAt: string;
  waitlistEnabled: boolean;
  registrationFields: RegistrationField[];
  tickets: DraftTicket[];
}

export const copyOfDraft = (draft: ActivityDraft): ActivityDraft => ({
  ...draft,
  registrationFields: draft.registrationFields.map((field) => ({ ...field, options: [...field.options] })),
  tickets: draft.tickets.map((ticket) => ({ ...ticket })),
});
