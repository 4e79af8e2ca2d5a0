import { isKeyOf, isOneOf, isRecord, isSafeInteger } from './json';
import { isFilledText } from './text';

/** What a value must look like. Its type follows from its checks: see `Checked`. */
export interface Shape<T> {
  /** A checked copy; null for a value that doesn't fit. */
  read: (value: unknown) => T | null;
  /** A checked copy; a value that doesn't fit is refused. */
  require: (value: unknown, refusal: () => Error) => T;
  /** The same shape with a rule more, as between fields. With a `refusal`, breaking the rule throws that. */
  where: (rule: (value: T) => boolean, refusal?: () => Error) => Shape<T>;
  /** The shapes that hold this one call it; readers use `read` or `require`. */
  parse: (value: unknown) => T | Misfit;
}

type Guard<T> = (value: unknown) => value is T;
type Check = Guard<unknown> | Pick<Shape<unknown>, 'parse'>;
type Fields = Record<string, Check>;

/** The type of what passes a shape, a guard such as `isUuidText`, or the shape that a function makes. */
export type Checked<C> = C extends { read: unknown; require: (...input: never) => infer T }
  ? T
  : C extends Guard<infer T>
    ? T
    : C extends (...input: never) => infer Made
      ? Checked<Made>
      : never;

type OptionalIn<F> = { [K in keyof F]: undefined extends Checked<F[K]> ? K : never }[keyof F];
type Flat<T> = { [K in keyof T]: T[K] } & {};
type RecordOf<F> = Flat<
  { [K in Exclude<keyof F, OptionalIn<F>>]: Checked<F[K]> } & { [K in OptionalIn<F>]?: Checked<F[K]> }
>;

const MISFIT = Symbol('misfit');
type Misfit = typeof MISFIT;

function shapeOf<T>(parse: (value: unknown) => T | Misfit): Shape<T> {
  return {
    parse,
    read(value) {
      const checked = parse(value);
      return checked === MISFIT ? null : checked;
    },
    require(value, refusal) {
      const checked = parse(value);
      if (checked === MISFIT) throw refusal();
      return checked;
    },
    where: (rule, refusal) =>
      shapeOf<T>((value) => {
        const checked = parse(value);
        if (checked === MISFIT || rule(checked)) return checked;
        if (refusal) throw refusal();
        return MISFIT;
      }),
  };
}

function parseWith<C extends Check>(check: C, value: unknown): Checked<C> | Misfit {
  const given: Check = check;
  if (typeof given !== 'function') return given.parse(value) as Checked<C> | Misfit;
  return given(value) ? (value as Checked<C>) : MISFIT;
}

const guarded = <T>(guard: Guard<T>) => shapeOf<T>((value) => (guard(value) ? value : MISFIT));

function recordShape<F extends Fields>(fields: F, isExact: boolean) {
  const checks = Object.entries(fields);
  const hasItsKeys = (value: object) =>
    Object.keys(value).every((name) => Object.hasOwn(fields, name)) &&
    checks.every(([name, check]) => Object.hasOwn(value, name) || 'isOptional' in check);

  return shapeOf<RecordOf<F>>((value) => {
    if (!isRecord(value)) return MISFIT;
    if (isExact && !hasItsKeys(value)) return MISFIT;
    const copy = isExact ? { ...value } : {};
    for (const [name, check] of checks) {
      const field = parseWith(check, Object.hasOwn(value, name) ? value[name] : undefined);
      if (field === MISFIT) return MISFIT;
      if (field !== undefined) copy[name] = field;
    }
    return copy as RecordOf<F>;
  });
}

const string = guarded((value) => typeof value === 'string');

/** The shapes. Wherever one takes another, a guard such as `isFilledText` or `isUuidText` does as well. */
export const is = {
  /** These fields, checked and copied in this order. Any others are left behind: for replies. */
  record: <F extends Fields>(fields: F) => recordShape(fields, false),
  /** These fields and no others, checked in this order. The copy keeps the order found: for stored records. */
  exact: <F extends Fields>(fields: F) => recordShape(fields, true),

  string,
  /** Any value, as it came: for a field that another reader checks later. */
  unknown: shapeOf<unknown>((value) => value),
  boolean: guarded((value) => typeof value === 'boolean'),
  /** A text of `min` to `max` UTF-16 units. */
  text: (min: number, max: number) => string.where(({ length }) => length >= min && length <= max),
  /** As `text`, with more in it than blanks. */
  filled: (max: number) => string.where((text) => text.length <= max && isFilledText(text)),
  matching: (pattern: RegExp) => string.where((text) => pattern.test(text)),
  integer: (min?: number, max?: number) =>
    guarded((value): value is number => isSafeInteger(value, min, max)),

  equal: <const T>(expected: T) => guarded((value): value is T => value === expected),
  oneOf: <const T>(known: readonly T[]) => guarded((value) => isOneOf(known, value)),
  keyOf: <T extends object>(table: T) => guarded((value) => isKeyOf(table, value)),

  nullable: <C extends Check>(check: C) =>
    shapeOf<Checked<C> | null>((value) => (value === null ? null : parseWith(check, value))),
  /** A field that may be absent. It goes outermost, around any `where`. */
  optional: <C extends Check>(check: C) => ({
    ...shapeOf<Checked<C> | undefined>((value) => (value === undefined ? value : parseWith(check, value))),
    isOptional: true,
  }),

  list: <C extends Check>(check: C, min = 0, max = Infinity) =>
    shapeOf<Checked<C>[]>((value) => {
      if (!Array.isArray(value) || value.length < min || value.length > max) return MISFIT;
      const items: Checked<C>[] = [];
      for (const entry of value) {
        const item = parseWith(check, entry);
        if (item === MISFIT) return MISFIT;
        items.push(item);
      }
      return items;
    }),

  /** The first of these that fits. With one alone, it makes a shape of a guard. */
  either: <C extends Check[]>(...checks: C) =>
    shapeOf<Checked<C[number]>>((value) => {
      for (const check of checks) {
        const checked = parseWith<C[number]>(check, value);
        if (checked !== MISFIT) return checked;
      }
      return MISFIT;
    }),

  /** What a reader such as `nativeEntityId` or `textOf` makes of the value. What it throws passes through. */
  readBy: <T>(reader: (value: unknown) => T) => shapeOf<T>(reader),
};
