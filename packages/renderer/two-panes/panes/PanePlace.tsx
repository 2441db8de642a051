/*
 * Switches a pane between buckets and local folders, and chooses or refreshes the place in it.
 * Choices end in goTo, which moves the pane; the bucket comes from a menu, the folder from a
 * dialog that is asked for and awaited. A failure of that dialog is told as the notice shared by
 * both panes.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { FolderOpen, RefreshCw } from 'lucide-react';
import { answerOf } from '../../answers/answerOf.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { Button, IconButton, ItemName, ModeSwitch } from '../../ui/index.ts';
import { failureNotice, type PaneLocation, type TwoPanes } from '../paneState.ts';
import { hasLocation, localPlace, pathBaseName, s3Place } from '../places.ts';
import { BucketSelect } from './BucketSelect.tsx';
import type { Buckets } from './useBuckets.ts';
import type { Pane } from './usePane.ts';

interface Props {
  pane: Pane;
  panes: TwoPanes;
  buckets: Buckets;
}

/** Chooses what a pane shows: which bucket, or which folder of this computer. */
export function PanePlace({ pane, panes, buckets }: Props) {
  const { side, state, goTo, refresh } = pane;
  const { kind, localPath, loading } = state;
  // While the dialog is open, isChoosing disables the folder button, so it cannot ask for a second
  // one.
  const { run: chooseLocalFolder, isPending: isChoosing } = useSingleFlight(async () => {
    try {
      const { folderPath, canceled } = await answerOf(
        api.tier4ShowFolderDialog(),
        'No folder could be chosen',
      );
      // A cancelled dialog, or one without a path, leaves the pane where it is.
      if (!canceled && folderPath) goTo(localPlace(folderPath));
    } catch (error) {
      // Caught here because the callers do not wait for the result, and would leave a rejection
      // unhandled.
      panes.tell(failureNotice(error));
    }
  });
  const setPaneKind = (next: PaneLocation['kind']) => {
    // Another kind begins with an empty place, which also disables refreshing. The same kind again
    // keeps the place that is shown.
    if (next !== kind) goTo(next === 's3' ? s3Place('') : localPlace(''));
    // Choosing Local leads straight to the dialog. The pane has been switched by then, so
    // cancelling leaves it local with no folder chosen, and the button below offers the dialog
    // again.
    if (next === 'local') void chooseLocalFolder();
  };

  return (
    <div className="flex shrink-0 items-center gap-2 p-2">
      <ModeSwitch
        label={`${side} pane location type`}
        modes={{ s3: 'S3', local: 'Local' }}
        mode={kind}
        onChange={setPaneKind}
      />
      {kind === 's3' ? (
        <BucketSelect side={side} panes={panes} buckets={buckets} onChoose={(name) => goTo(s3Place(name))} />
      ) : (
        <Button
          variant="outline"
          disabled={isChoosing}
          title={visibleName(localPath)}
          className="min-w-0 flex-1 justify-start px-2.5 font-normal"
          onClick={chooseLocalFolder}
        >
          <FolderOpen aria-hidden className="text-muted" />
          <span className="min-w-0">
            <ItemName name={localPath ? pathBaseName(localPath) : 'Choose local folder'} />
          </span>
        </Button>
      )}
      <IconButton
        label={`Refresh ${side} bucket objects`}
        disabled={!hasLocation(state) || loading}
        onClick={refresh}
      >
        <RefreshCw aria-hidden className={loading ? 'animate-spin' : undefined} />
      </IconButton>
    </div>
  );
}
