import { hasExactKeys, isRecord } from '../../../../core/json';
import { is } from '../../../../core/shape';

/** A text input of a section. Its form, its blank value and the check of its record all follow from this. */
export interface FieldSpec {
  label: string;
  maxLength: number;
  keyboardType?: 'email-address' | 'number-pad';
  secureTextEntry?: boolean;
  placeholder?: string;
}

export type FieldTable<Key extends string> = Record<Key, FieldSpec>;

export const field = (label: string, maxLength: number, more?: Partial<FieldSpec>): FieldSpec => ({
  label,
  maxLength,
  ...more,
});
export const dateField = (label: string) => field(label, 10, { placeholder: 'YYYY-MM-DD' });
export const idNumberField = (label: string) => field(label, 64, { secureTextEntry: true });

/** Exactly the table's fields, each a text within its length. */
export const textsOf = <Key extends string>(table: FieldTable<Key>) =>
  is.either(
    (value: unknown): value is Record<Key, string> =>
      isRecord(value) &&
      hasExactKeys(value, Object.keys(table)) &&
      Object.entries<FieldSpec>(table).every(
        ([key, { maxLength }]) => is.text(0, maxLength).read(value[key]) !== null,
      ),
  );

export const blankTexts = <Key extends string>(table: FieldTable<Key>): Record<Key, string> =>
  textsOf(table).require(Object.fromEntries(Object.keys(table).map((key) => [key, ''])), Error);
