/*
 * Shared building blocks for the growth readers, which turn an unknown item from a reply into a
 * `GrowthRecord` of plain display text. The field shapes check the raw value first and then yield
 * its wording, so a checked record already holds strings for money, percentages, times and labels.
 * When a value can't be shown, the whole item fails with the error of `incomplete`.
 */
import { isIsoDateTime } from '../../core/dateTime';
import { isUuidText } from '../../core/ids';
import { NonpaymentInputError, UserInputError } from '../../core/messages/inputErrors';
import { percentText, yuanText } from '../../core/money';
import { is, type Shape } from '../../core/shape';
import { isFilledText } from '../../core/text';
import { communityReportDate } from '../../management/reports/reportFormats';

export interface GrowthDetailLink {
  kind: 'rewards' | 'codes';
  parentId: string;
}

export interface ContributionDraftLink {
  periodId: string;
  title: string;
}

/** An item of any growth list, ready to be shown. */
export interface GrowthRecord {
  id: string;
  title: string;
  lines: string[];
  detail?: GrowthDetailLink;
  contributionDraft?: ContributionDraftLink;
}

/** Whose list it is. An item that belongs elsewhere is refused. */
export interface GrowthViewer {
  accountId: string;
  communityId: string;
  owner: boolean;
  parentId?: string;
}

export type GrowthRecordReader = (item: unknown, viewer: GrowthViewer) => GrowthRecord;

export const incomplete = () => new UserInputError('记录信息暂不完整，请重新加载');

/**
 * The UUID check has its own error, which tells a malformed id apart from missing data.
 */
export const id = is
  .either(isFilledText)
  .where(isUuidText, () => new NonpaymentInputError('内容标识无效，请重新进入'));
export const count = is.integer(0);
export const bps = is.integer(0, 10_000);

/** A field that is checked and then holds the text that is shown for it. */
const shown = <T>(shape: Shape<T>, show: (value: T) => string) =>
  is.readBy((value) => show(shape.require(value, incomplete)));

export const money = shown(count, yuanText);
export const percent = shown(bps, percentText);
export const time = shown(is.either(isIsoDateTime), communityReportDate);
/**
 * Null stands for "not yet happened". Other values, a missing field included, still have to pass
 * the time check.
 */
export const timeIfAny = is.readBy((value) =>
  value === null ? '尚未发生' : time.require(value, incomplete),
);
export const label = <Key extends string>(labels: Record<Key, string>) =>
  shown(is.keyOf(labels), (key) => labels[key]);

/**
 * Drops empty strings as well as nulls, so optional text leaves no blank line.
 */
export const filled = (lines: (string | null)[]): string[] =>
  lines.filter((line): line is string => Boolean(line));
