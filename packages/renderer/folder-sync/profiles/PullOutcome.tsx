/*
 * Turns the state of one pull into a notice, testing in order for a problem, for no result yet,
 * for a selection that matched nothing, and last for a finished pull with its counts.
 */
import { formatCount } from '../../text/formatNumbers.ts';
import { Alert, InlineNotice } from '../../ui/index.ts';
import type { Pull } from '../runs/usePulls.ts';

/** What has come of a pull. */
export function PullOutcome({ pull: { paths, result, problem } }: { pull: Pull }) {
  if (problem)
    return (
      <Alert variant="destructive" title="Pull failed">
        {problem}
      </Alert>
    );
  if (!result) return null;
  const { downloaded, skipped, conflicts, failed } = result;
  // An empty paths means that everything was pulled, where four zeros are an ordinary success.
  // With chosen paths, a single skipped file is enough to count as a match.
  if (paths.length > 0 && downloaded + skipped + conflicts + failed === 0)
    return (
      <InlineNotice variant="warning" title="Nothing to pull">
        S3 has no files at the selected paths.
      </InlineNotice>
    );
  return (
    <InlineNotice
      variant={failed > 0 ? 'warning' : 'success'}
      title={failed > 0 ? 'Pull completed with failures' : 'Pull complete'}
    >
      Downloaded {formatCount(downloaded)}, skipped {formatCount(skipped)}, conflicts {formatCount(conflicts)}
      {failed > 0 && `, failed ${formatCount(failed)}`}.
    </InlineNotice>
  );
}
