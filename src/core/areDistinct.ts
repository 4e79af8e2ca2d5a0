/** No value stands in the list twice. */
export const areDistinct = (values: readonly unknown[]): boolean => new Set(values).size === values.length;

export const haveDistinctIds = (records: readonly { id: unknown }[]): boolean =>
  areDistinct(records.map(({ id }) => id));
