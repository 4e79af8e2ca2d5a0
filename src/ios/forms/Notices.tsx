import { Notice } from '../../ui/widgets';

/** One notice for each of the texts that there is. */
export function Notices({ texts }: { texts: (string | false | null)[] }) {
  return texts.map((text, place) => (text ? <Notice key={place}>{text}</Notice> : null));
}
