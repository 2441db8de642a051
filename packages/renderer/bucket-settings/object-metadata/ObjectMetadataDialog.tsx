/*
 * Joins the reading of an object, the user's edits and the saving of them. `edits` is undefined
 * until something is changed, and carries the reading it began from, so a later reading can be
 * told from it. `save` sends the difference with that reading's ETag and date as preconditions,
 * reads again, and then drops the edits. When it fails the edits stay, for the user to try again
 * or to settle a conflict.
 */
import { RequestFailure } from '../../answers/answerOf.ts';
import { describeFailure, failureTitle } from '../../answers/describeFailure.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { ReviewDeclined, useSingleFlight } from '../../requests/index.ts';
import {
  Dialog,
  DialogDescription,
  DialogTitle,
  ExactName,
  FramedDialogContent,
  FramedDialogHeader,
  PageState,
  shortenName,
  useToast,
} from '../../ui/index.ts';
import { folderOf, type ToolDialogProps } from '../../window/index.ts';
import { ReadFailure } from '../ReadFailure.tsx';
import { MetadataEditor } from './MetadataEditor.tsx';
import { changeOf, type MetadataEdits } from './metadataForm.ts';
import { useObjectMetadata } from './useObjectMetadata.ts';
import { useUpdateObjectMetadata } from './useUpdateObjectMetadata.ts';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'objectKey'>;

/** Shows what S3 tells of an object, and changes its headers and its own metadata. Mount it anew for each opening. */
export function ObjectMetadataDialog({ isOpen, onOpenChange, bucketName, objectKey }: Props) {
  const { push } = useToast();
  const object = { bucketName, key: objectKey };
  // What is changed starts from what is there now.
  const reading = useObjectMetadata(object, { enabled: isOpen, staleTime: 0 });
  // Belongs to the bucket and key, and outlasts the dialog: one that is mounted anew for the same
  // object finds the edits again.
  const [edits, setEdits] = useKeptEdits<MetadataEdits>('object-metadata', object);
  const update = useUpdateObjectMetadata();
  /** Waits for the answer that the change has asked for already. */
  const readAgain = () => reading.refetch({ cancelRefetch: false });

  const { run: save, isPending: isSaving } = useSingleFlight(async (saved: MetadataEdits) => {
    // Taken from the reading that the edits began with, not from the newest one. With the newest,
    // a write by somebody else in between would pass the check and be overwritten unseen.
    const { eTag, lastModified } = saved.found;
    try {
      const { warning } = await update({
        ...object,
        metadata: changeOf(saved) ?? {},
        expectedETag: eTag,
        expectedLastModified: lastModified,
      });
      if (warning)
        push({
          variant: 'warning',
          title: `“${shortenName(objectKey.slice(folderOf(objectKey).length))}” is updated, but not all was kept`,
          message: warning,
          duration: 600_000,
        });
      else push({ variant: 'success', title: 'Updated', message: 'Object metadata updated' });
      // Has to come before the edits are dropped. The other way round, the editor would be left
      // with the old reading and no edits, and show the values from before the save.
      await readAgain();
      setEdits(undefined);
    } catch (error) {
      // Declining the review is the user's own choice: no message, and the edits stay.
      if (error instanceof ReviewDeclined) return;
      // The new reading then differs from `edits.found`, which is how the conflict becomes
      // visible. Other failures do not wait for a reading here.
      const isReplaced = error instanceof RequestFailure && error.code === 'PreconditionFailed';
      // The dialog tells what to do then.
      if (isReplaced) await readAgain();
      // The user may be somewhere else by now.
      push({
        variant: 'error',
        title: failureTitle(error),
        message: describeFailure(
          'change the metadata of',
          objectKey,
          isReplaced ? new Error('Somebody else has changed it meanwhile.') : error,
        ),
      });
    }
  });

  // Requests to close are dropped while a save runs; opening and closing are otherwise left to the
  // parent. The editor is mounted only when there is a reading, so it need not deal with a missing
  // one.
  return (
    <Dialog open={isOpen} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <FramedDialogContent className="max-w-dialog" hideClose={isSaving}>
        <FramedDialogHeader>
          <DialogTitle>Object Metadata</DialogTitle>
          <DialogDescription className="wrap-anywhere max-h-25 overflow-y-auto">
            <ExactName name={objectKey} />
          </DialogDescription>
        </FramedDialogHeader>
        {reading.isPending ? (
          <PageState variant="loading" title="Loading object metadata" className="min-h-96" />
        ) : reading.isLoadingError ? (
          <ReadFailure what="the object's metadata" permission="s3:GetObject" reading={reading} />
        ) : (
          <MetadataEditor
            object={object}
            reading={reading}
            edits={edits}
            onEdit={setEdits}
            onSave={save}
            isSaving={isSaving}
            onClose={() => onOpenChange(false)}
          />
        )}
      </FramedDialogContent>
    </Dialog>
  );
}
