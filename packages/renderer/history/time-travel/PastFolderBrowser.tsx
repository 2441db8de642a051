import type { Moment } from '@corvane/bridge/history/timeTravel.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { CornerLeftUp, History, RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { RequestFailure } from '../../answerOf.ts';
import { RereadFailure } from '../../bucket-settings/index.ts';
import { FailureState } from '../../failures/index.ts';
import { BucketPath } from '../../objects/index.ts';
import {
  Button,
  DialogBody,
  ExactName,
  HintArea,
  mergeClassNames,
  PageState,
  shortenName,
  ToolDialogFooter,
} from '../../ui/index.ts';
import { folderOf } from '../../window/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { ChangeWindows } from './ChangeWindows.tsx';
import { PastItems } from './PastItems.tsx';
import { ShownMoment } from './ShownMoment.tsx';
import { usePastFolder } from './usePastFolder.ts';

interface Props {
  moment: Moment & { prefix: string };
  /** Stands above all that can be done here. */
  notice: ReactNode;
  /** Gets an ISO text. */
  onPick: (timestamp: string) => void;
  /** Gets its prefix. */
  onOpenFolder: (prefix: string) => void;
  onRollBack: () => void;
  onClose: () => void;
}

/** A folder as it was, with the moments that matter in it, and the dialog's footer. */
export function PastFolderBrowser({ moment, notice, onPick, onOpenFolder, onRollBack, onClose }: Props) {
  const { bucketName, prefix, timestamp } = moment;
  const { reading, current, shown } = usePastFolder(moment);
  const isReadOnly = useReadOnlyProfileGuard();
  const hasMoment = timestamp !== '';
  return (
    <>
      <DialogBody className="relative py-0">
        <HintArea className="flex min-h-full flex-col gap-4 py-4">
          {notice}
          <ChangeWindows scope={{ bucketName, prefix }} moment={timestamp} onPick={onPick} />
          <section
            aria-label="Folder as it was"
            className="flex flex-1 flex-col rounded-lg border border-line-strong"
          >
            <div className="sticky top-0 z-20 rounded-t-lg bg-floating">
              {hasMoment && (
                <ShownMoment timestamp={timestamp} scan={current?.data} isReading={reading.isFetching} />
              )}
              <div className="flex h-10 items-center gap-2 border-line border-b px-1.5">
                <BucketPath bucketName={bucketName} currentPath={prefix} onOpen={onOpenFolder} />
                {prefix && (
                  <Button
                    variant="ghost"
                    size="sm"
                    onClick={() => onOpenFolder(folderOf(prefix.slice(0, -1)))}
                  >
                    <CornerLeftUp aria-hidden />
                    Up
                  </Button>
                )}
              </div>
            </div>
            {!hasMoment ? (
              <PageState
                variant="empty"
                icon={<History />}
                title="Go back to an earlier moment"
                description={
                  <>
                    Pick a date and click <strong>Travel</strong> to view the bucket at that moment.
                  </>
                }
                className="flex-1"
              />
            ) : reading.isLoadingError ? (
              <FailureState
                title={
                  reading.error instanceof RequestFailure ? 'Snapshot unavailable' : "Couldn't load snapshot"
                }
                error={reading.error}
                permission="s3:ListBucketVersions"
                isRetrying={reading.isFetching}
                onRetry={reading.refetch}
                className="flex-1"
              />
            ) : !shown ? (
              <PageState
                variant="loading"
                title="Reading the version history"
                description="This can take a minute in a large bucket. You can pick another moment meanwhile."
                className="flex-1"
              />
            ) : (
              <div
                inert={!current}
                aria-busy={!current}
                className={mergeClassNames(
                  'flex flex-1 flex-col transition-opacity',
                  !current && 'opacity-40',
                )}
              >
                {current && <RereadFailure what="folder" reading={current} />}
                {shown.view.folderCount + shown.view.objectCount > 0 ? (
                  <PastItems
                    key={JSON.stringify(shown.moment)}
                    bucketName={bucketName}
                    view={shown.view}
                    isReadOnly={isReadOnly}
                    onOpenFolder={onOpenFolder}
                  />
                ) : (
                  <PageState
                    variant="empty"
                    title={
                      <>
                        No objects existed in{' '}
                        {shown.moment.prefix ? <ExactName name={shown.moment.prefix} /> : 'this bucket'} at
                        the chosen moment.
                      </>
                    }
                    className="flex-1"
                  />
                )}
              </div>
            )}
          </section>
        </HintArea>
      </DialogBody>
      <ToolDialogFooter>
        <Button
          variant="outline"
          className="mr-auto"
          disabled={!hasMoment || reading.isFetching}
          onClick={() => reading.refetch()}
        >
          <RefreshCw aria-hidden className={reading.isFetching ? 'animate-spin' : undefined} />
          Refresh
        </Button>
        <Button variant="outline" onClick={onClose}>
          Close
        </Button>
        <Button
          variant="destructive"
          disabled={!current || isReadOnly}
          title={isReadOnly ? 'This profile is read-only.' : prefix && visibleName(prefix)}
          onClick={onRollBack}
        >
          Restore {prefix ? `'${shortenName(prefix)}'` : 'entire bucket'} to this point
        </Button>
      </ToolDialogFooter>
    </>
  );
}
