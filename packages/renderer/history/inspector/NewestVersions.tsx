/*
 * Reads the versions listed under an object's key and shows the first few rows, with a link to
 * Time Travel for the rest. The outer component handles waiting and failure; the inner one gets a
 * page that was read, picks the rows of this very key and connects them with the actions and their
 * confirmation question.
 */
import type { VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useObjectVersions, useVersionActions, versionRowsForKey } from '../../bucket-settings/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, HintArea } from '../../ui/index.ts';
import { ListFailure } from '../versions/ListFailure.tsx';
import { versionNotices } from '../versions/versionNotices.ts';
import { LoadingVersions, Note } from './notes.tsx';
import { VersionLine } from './VersionLine.tsx';

/** So many versions and delete markers have a line of their own. */
export const INSPECTOR_VERSIONS_SHOWN = 5;

interface Props {
  object: ObjectAddress;
  /** There is no such object now. */
  isGone: boolean;
  onOpenTimeTravel: () => void;
}

/** Reads the newest versions of an object. Mount it anew for each object. */
export function NewestVersions(props: Props) {
  const { object } = props;
  const reading = useObjectVersions({ bucketName: object.bucketName, prefix: object.key });
  if (reading.isPending) return <LoadingVersions />;
  // The two parts do not exclude each other. When a later reading fails, the failure stands above
  // the rows read before; only when the first reading fails is there no page, and the rows are
  // left out.
  return (
    <div className="grid grid-cols-1 gap-2">
      {reading.isError && (
        <ListFailure error={reading.error} isRetrying={reading.isFetching} onRetry={reading.refetch} />
      )}
      {!reading.isLoadingError && (
        <VersionLines {...props} page={reading.data} isReading={reading.isFetching} />
      )}
    </div>
  );
}

interface LinesProps extends Props {
  /**
   * May come from an earlier reading while a new one runs or after it has failed.
   */
  page: VersionPage;
  isReading: boolean;
}

function VersionLines({ object, isGone, page, isReading, onOpenTimeTravel }: LinesProps) {
  const { bucketName } = object;
  // The actions go to each line, but their question is rendered once, outside the choice between
  // list and note, so it does not depend on there being rows.
  const { actions, question } = useVersionActions({ bucketName, page, isReading, notices: versionNotices });
  const rows = versionRowsForKey(page, object.key);
  // Zero or negative when all rows fit, which hides the link: 9 rows give 4, and 3 rows give -2.
  const older = rows.length - INSPECTOR_VERSIONS_SHOWN;
  /** The next page may begin with more of them. */
  const mayHaveMore = page.isTruncated && page.nextKeyMarker === object.key;
  return (
    <>
      {rows.length === 0 ? (
        <Note>
          {isGone
            ? 'This object has no history that could bring it back.'
            : 'No versions yet — only the current write exists.'}
        </Note>
      ) : (
        <HintArea tabIndex={-1} className="outline-none">
          <ul aria-label="Newest versions" className="divide-y divide-line">
            {rows.slice(0, INSPECTOR_VERSIONS_SHOWN).map((row) => (
              <VersionLine key={row.versionId} bucketName={bucketName} row={row} actions={actions} />
            ))}
          </ul>
        </HintArea>
      )}
      {older > 0 && (
        <Button
          variant="link"
          size="sm"
          className="justify-self-start whitespace-normal text-left text-xs"
          onClick={onOpenTimeTravel}
        >
          …{mayHaveMore && 'at least '}
          {formatCount(older)} older — open Time Travel to see all
        </Button>
      )}
      {question}
    </>
  );
}
