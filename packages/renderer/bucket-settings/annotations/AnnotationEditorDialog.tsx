/*
 * Lets the user add an annotation or edit an existing one, and saves it against the state of the
 * object that the user has seen. The draft starts from unsaved edits if there are some, else from
 * the annotation, and each change to it is kept outside the dialog as well. Saving checks the
 * draft, sends it and, on success, drops the kept edits and closes. If the annotation or the
 * object has changed meanwhile, the dialog stays open with a notice, and the next save goes by
 * what the notice tells.
 */
import type { AnnotationEntry } from '@corvane/bridge/bucket-settings/annotations.ts';
import { useDeferredValue, useMemo, useState } from 'react';
import { RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { ReviewDeclined, useSingleFlight } from '../../requests/index.ts';
import { withLineEndsOf } from '../../text/lineEnds.ts';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  ExactName,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  InlineNotice,
  shortenName,
  useToast,
} from '../../ui/index.ts';
import { type AnnotationDraft, checkPayload, draftOf, type ReadAnnotation } from './annotationDraft.ts';
import { validateAnnotationName } from './annotationFaults.ts';
import { type Change, ChangedNotice } from './ChangedNotice.tsx';
import { ContentField } from './ContentField.tsx';
import { NameField } from './NameField.tsx';
import { AnnotationChanged, usePutObjectAnnotation } from './useChangeAnnotation.ts';

interface Props {
  isOpen: boolean;
  onClose: () => void;
  /** Told the name of what was saved. */
  onSaved: (name: string) => void;
  bucketName: string;
  objectKey: string;
  objectETag: string | undefined;
  /** The annotations that the object has. */
  annotations: readonly AnnotationEntry[];
  /** None for a new one. */
  edited: ReadAnnotation | undefined;
}

/**
 * Writes an annotation. What was typed is there again when the dialog is opened anew, unless it was canceled. Mount it
 * anew for each opening.
 */
export function AnnotationEditorDialog({
  isOpen,
  onClose,
  onSaved,
  bucketName,
  objectKey,
  objectETag,
  annotations,
  edited,
}: Props) {
  const { push } = useToast();
  const put = usePutObjectAnnotation();
  const object = { bucketName, key: objectKey };
  // Each annotation has a text of its own that is not saved yet.
  const [kept, keep] = useKeptEdits<AnnotationDraft>(
    edited ? `annotation ${edited.entry.name}` : 'new annotation',
    object,
  );
  // Fixed for as long as the dialog is mounted, since `edit` compares with it. A later reading of
  // the annotation does not move the starting point.
  const [begun] = useState(() => draftOf(edited));
  const [draft, setDraft] = useState(kept ?? begun);
  // Compares by identity: without kept edits, `draft` is the very object in `begun`. It is decided
  // once at mounting, so typing in a fresh dialog does not bring up the notice about earlier text.
  const [isOld] = useState(draft !== begun);
  const [change, setChange] = useState<Change>();

  // Typing a letter and deleting it again leads back to the starting draft, so nothing is kept and
  // the next opening does not speak of unsaved text. Only text, name and format count for this.
  const edit = (part: Partial<AnnotationDraft>) => {
    const next = { ...draft, ...part };
    const isAsBegun = next.text === begun.text && next.name === begun.name && next.format === begun.format;
    setDraft(next);
    keep(isAsBegun ? undefined : next);
  };

  const names = useMemo(() => annotations.map(({ name }) => name), [annotations]);
  const nameFault = validateAnnotationName(draft.name, names, edited?.entry.name);
  // A long content is checked after it is drawn, so that typing stays quick.
  const { text, format } = useDeferredValue(draft);
  // Checks the text with the line ends of the stored payload, the same form in which `save` sends
  // it. A new annotation has no payload to go by, hence the empty string.
  const check = useMemo(
    () => checkPayload(withLineEndsOf(edited?.payload ?? '', text), format),
    [text, format, edited],
  );

  // Checks the current draft again and does not rely on `check`, which comes from the deferred
  // draft and may lag behind the last keystrokes.
  const { run: save, isPending } = useSingleFlight(async () => {
    const payload = withLineEndsOf(edited?.payload ?? '', draft.text);
    if (nameFault || checkPayload(payload, draft.format).fault) return;
    const { name } = draft;
    // What the notice tells of may be replaced now.
    const { entry: replaced } = change ?? { entry: draft.replaced };
    try {
      // The kept edits are dropped only after this has succeeded, so a failed save loses nothing
      // that was typed.
      await put({ ...object, name, payload, objectETag, replaced });
      keep(undefined);
      // The message names only the last part of the key: "a/b.txt" gives "b.txt". Without a slash,
      // `lastIndexOf` gives -1, the slice starts at 0 and the whole key is shown.
      push({
        variant: 'success',
        title: replaced ? 'Annotation updated' : 'Annotation added',
        message: `"${name}" saved on ${objectKey.slice(objectKey.lastIndexOf('/') + 1)}.`,
      });
      onSaved(name);
      onClose();
    } catch (error) {
      // The user turned the review down, which is no failure: the dialog stays open with the draft
      // and no message.
      if (error instanceof ReviewDeclined) return;
      // The entry found in place of the expected one is remembered, and the next save names it as
      // the one to replace. For a new annotation this error ends up in the message below.
      if (error instanceof AnnotationChanged && edited) {
        setChange({ what: 'annotation', entry: error.entry });
      } else if (error instanceof RequestFailure && error.code === 'PreconditionFailed') {
        // Here the object differs, not the annotation, so the entry to replace stays the same.
        setChange({ what: 'object', entry: replaced });
      } else {
        const message = messageOf(error, '');
        push({ variant: 'error', title: "Couldn't save annotation", message, duration: 10_000 });
      }
    }
  });
  // Only this button gives up what was typed. Closing the dialog in another way leaves the kept
  // edits for the next opening.
  const cancel = () => {
    keep(undefined);
    onClose();
  };

  // `onOpenChange` acts only on a wish to close, and ignores it while a save is running, so its
  // outcome can still be shown here.
  return (
    <Dialog open={isOpen} onOpenChange={(next) => next || isPending || onClose()}>
      <FramedDialogContent
        className="max-w-dialog"
        hideClose={isPending}
        // The content takes the keyboard as soon as its editor has loaded.
        onOpenAutoFocus={(event) => edited && event.preventDefault()}
      >
        <FramedDialogHeader>
          <DialogTitle className="wrap-anywhere">
            {edited ? `Edit annotation "${shortenName(edited.entry.name)}"` : 'Add annotation'}
          </DialogTitle>
          <DialogDescription className="wrap-anywhere max-h-15 overflow-y-auto">
            <ExactName name={`s3://${bucketName}/${objectKey}`} />
          </DialogDescription>
        </FramedDialogHeader>
        <DialogBody className="flex flex-col gap-4">
          {change && <ChangedNotice change={change} bucketName={bucketName} objectKey={objectKey} />}
          {isOld && !change && (
            <InlineNotice title="Not saved yet">
              This is what you typed before. “Cancel” discards it.
            </InlineNotice>
          )}
          <NameField
            name={draft.name}
            onChange={(name) => edit({ name })}
            fault={nameFault}
            disabled={edited !== undefined || isPending}
          />
          <ContentField
            text={draft.text}
            format={draft.format}
            onChange={edit}
            check={check}
            disabled={isPending}
            isFirst={edited !== undefined}
          />
          {edited && !change && (
            <InlineNotice variant="warning" title="Saving replaces the current content">
              S3 keeps one value per annotation name; the previous content cannot be recovered after saving.
            </InlineNotice>
          )}
        </DialogBody>
        <FramedDialogFooter>
          <Button variant="outline" disabled={isPending} onClick={cancel}>
            Cancel
          </Button>
          <Button
            disabled={Boolean(nameFault || check.fault)}
            loading={isPending}
            loadingText="Saving…"
            onClick={save}
          >
            Review and save
          </Button>
        </FramedDialogFooter>
      </FramedDialogContent>
    </Dialog>
  );
}
