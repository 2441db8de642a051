import { obstacleOf } from '../../requests/index.ts';
import { InlineNotice, NoticeButton } from '../../ui/index.ts';

interface Props {
  /** Why a change was not made, if one was not. */
  problem: string;
  /** Leads to the bucket's Block Public Access, in case that is in the way. */
  showPublicAccess: () => void;
}

/** Tells why who may reach a bucket was not changed, and leads to what is in the way. */
export function AccessProblem({ problem, showPublicAccess }: Props) {
  if (!problem) return null;
  // What holds for the whole account cannot be changed at the bucket.
  const isBlocked = obstacleOf({ message: problem }) === 'publicAccess' && !problem.includes('account-level');
  return (
    <InlineNotice variant="danger">
      {problem}
      {isBlocked && <NoticeButton onClick={showPublicAccess}>Show Block Public Access</NoticeButton>}
    </InlineNotice>
  );
}
