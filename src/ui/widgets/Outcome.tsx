import { useAnswerInSight } from '../pageSight';
import { Notice, type NoticeProps } from './Notice';
import { Spoken } from './Spoken';

interface OutcomeProps extends NoticeProps {
  /** What was pressed shows it too, and the page stays there. */
  inPlace?: boolean;
}

/** What has come of a press, on a page whose buttons may stand far below. The page scrolls up to it. */
export function Outcome({ inPlace = false, ...notice }: OutcomeProps) {
  const mark = useAnswerInSight(!inPlace && notice.children);
  return (
    <Spoken ref={mark}>
      <Notice {...notice} />
    </Spoken>
  );
}
