import { useAnswerInSight } from '../pageSight';
import { Notice, type NoticeProps } from './Notice';
import { Spoken } from './Spoken';

interface OutcomeProps extends NoticeProps {
  /** What was pressed shows it too, and the page stays there. */
  inPlace?: boolean;
  /** It stands right below what was pressed, where the window or the keyboard may hide it. */
  below?: boolean;
}

/** What has come of a press, on a page whose buttons may stand far below. The page scrolls up to it. */
export function Outcome({ inPlace = false, below, ...notice }: OutcomeProps) {
  const mark = useAnswerInSight(!inPlace && notice.children, below);
  return (
    <Spoken ref={mark}>
      <Notice {...notice} />
    </Spoken>
  );
}
