/*
 * Lays out one folder at one past moment: notices and change windows on top, then the moment, the
 * path and the folder's content, and a footer with the actions. The moment comes in from the
 * parent, and `usePastFolder` turns it into a reading that the bar, the content and the footer
 * share. Nothing here changes the moment or the folder itself; picks, folder changes and the
 * restore go back to the parent through callbacks.
 */
import type { Moment } from '@corvane/bridge/history/timeTravel.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { CornerLeftUp, RefreshCw } from 'lucide-react';
import { BucketPath } from '../../objects/index.ts';
import { Button, DialogBody, HintArea, shortenName, ToolDialogFooter } from '../../ui/index.ts';
import { folderOf } from '../../window/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { ChangeWindows } from './ChangeWindows.tsx';
import { PastFolderContent } from './PastFolderContent.tsx';
import { ShownMoment } from './ShownMoment.tsx';
import { SuspendedNotice } from './SuspendedNotice.tsx';
import { usePastFolder } from './usePastFolder.ts';

interface Props {
  /**
   * An empty `prefix` stands for the whole bucket, and an empty `timestamp` for no moment picked
   * yet.
   */
  moment: Moment & { prefix: string };
  /** Gets an ISO text. */
  onPick: (timestamp: string) => void;
  /** Gets the folder's prefix. */
  onOpenFolder: (prefix: string) => void;
  /**
   * Takes no argument, since the parent already holds the moment. The button waits for `current`,
   * so a restore cannot be started from a folder that is still being read.
   */
  onRollBack: () => void;
  onClose: () => void;
}

/** A folder as it was, with the moments that matter in it, and the dialog's footer. */
export function PastFolderBrowser({ moment, onPick, onOpenFolder, onRollBack, onClose }: Props) {
  const { bucketName, prefix, timestamp } = moment;
  const folder = usePastFolder(moment);
  // `current` is missing while the moment asked for is not read yet, whereas `shown` may still
  // hold the folder before it.
  const { reading, current, shown } = folder;
  const isReadOnly = useReadOnlyProfileGuard();
  const hasMoment = timestamp !== '';
  // Up cuts the trailing slash before it asks for the parent: '2026/' becomes '2026', whose folder
  // is the root. The bar is told of a reading only when something is already shown, because the
  // content announces a first reading itself.
  return (
    <>
      <DialogBody className="relative py-0">
        <HintArea className="flex min-h-full flex-col gap-4 pb-4">
          {isReadOnly && <ReadOnlyReason what="restoring" />}
          <SuspendedNotice bucketName={bucketName} />
          <ChangeWindows scope={{ bucketName, prefix }} moment={timestamp} onPick={onPick} />
          <section
            aria-label="Folder as it was"
            className="flex flex-1 flex-col rounded-lg border border-line-strong"
          >
            <div className="sticky top-0 z-20 rounded-t-lg bg-floating">
              {hasMoment && (
                <ShownMoment
                  timestamp={timestamp}
                  scan={current?.data}
                  isReading={reading.isFetching && shown !== undefined}
                />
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
            <PastFolderContent folder={folder} hasMoment={hasMoment} onOpenFolder={onOpenFolder} />
          </section>
        </HintArea>
      </DialogBody>
      <ToolDialogFooter>
        <Button
          variant="outline"
          disabled={!hasMoment || reading.isFetching}
          onClick={() => reading.refetch()}
        >
          <RefreshCw aria-hidden className={reading.isFetching ? 'animate-spin' : undefined} />
          Refresh
        </Button>
        <Button variant="outline" onClick={onClose}>
          Close
        </Button>
        <Button variant="destructive" disabled={!current} title={visibleName(prefix)} onClick={onRollBack}>
          Restore {prefix ? `'${shortenName(prefix)}'` : 'entire bucket'} to this point
        </Button>
      </ToolDialogFooter>
    </>
  );
}
