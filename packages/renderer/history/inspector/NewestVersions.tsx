import type { VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useObjectVersions, useVersionActions, versionRowsForKey } from '../../bucket-settings/index.ts';
import { explainFailure } from '../../failures/index.ts';
import { formatCount } from '../../formatNumbers.ts';
import { Button, HintArea, InlineNotice, NoticeButton } from '../../ui/index.ts';
import { LoadingVersions, Note } from './notes.tsx';
import { VersionLine } from './VersionLine.tsx';

/** So many versions and delete markers have a line of their own. */
export const INSPECTOR_VERSIONS_SHOWN = 5;

interface Props {
  object: ObjectAddress;
  onOpenTimeTravel: () => void;
}

/** Reads the newest versions of an object. Mount it anew for each object. */
export function NewestVersions({ object, onOpenTimeTravel }: Props) {
  const reading = useObjectVersions({ bucketName: object.bucketName, prefix: object.key });
  if (reading.isPending) return <LoadingVersions />;
  return (
    <div className="grid grid-cols-1 gap-2">
      {reading.isError && (
        <InlineNotice variant="danger" title="Couldn't list versions">
          {explainFailure(reading.error, 'Unknown error.', 's3:ListBucketVersions')}
          <NoticeButton loading={reading.isFetching} onClick={() => reading.refetch()}>
            Try again
          </NoticeButton>
        </InlineNotice>
      )}
      {!reading.isLoadingError && (
        <VersionLines
          object={object}
          page={reading.data}
          isReading={reading.isFetching}
          onOpenTimeTravel={onOpenTimeTravel}
        />
      )}
    </div>
  );
}

interface LinesProps extends Props {
  page: VersionPage;
  isReading: boolean;
}

function VersionLines({ object, page, isReading, onOpenTimeTravel }: LinesProps) {
  const actions = useVersionActions(object.bucketName, page);
  const rows = versionRowsForKey(page, object.key);
  const older = rows.length - INSPECTOR_VERSIONS_SHOWN;
  /** The next page may begin with more of them. */
  const mayHaveMore = page.isTruncated && page.nextKeyMarker === object.key;
  return (
    <>
      {rows.length === 0 && <Note>No versions yet — only the current write exists.</Note>}
      <HintArea tabIndex={-1} className="outline-none">
        <ul aria-label="Newest versions" className="divide-y divide-line">
          {rows.slice(0, INSPECTOR_VERSIONS_SHOWN).map((row) => (
            <VersionLine
              key={row.versionId}
              bucketName={object.bucketName}
              row={row}
              page={page}
              isBlocked={actions.isBlocked || isReading}
              onRestore={actions.restore}
              onDelete={actions.askToDelete}
            />
          ))}
        </ul>
      </HintArea>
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
      {actions.question}
    </>
  );
}
