/** No value stands in the list twice. */
export const areDistinct = (values: readonly unknown[]): boolean => new Set(values).size === values.length;
