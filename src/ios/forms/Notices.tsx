import { Notice, Outcome } from '../../ui/widgets';

interface NoticesProps {
  texts: (string | false | null)[];
  answer?: boolean;
}

/** One notice for each of the texts that there is. */
export function Notices({ texts, answer }: NoticesProps) {
  const Line = answer ? Outcome : Notice;
  return texts.map((text, place) => (text ? <Line key={place}>{text}</Line> : null));
}
