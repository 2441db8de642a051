/*
 * Takes a new name for an object, checks it as it is typed and sends the rename. The new name,
 * destination key, fault and extension warning are worked out from the typed text on each render,
 * whereas a refusal is kept as state because it comes from the answer to a request. While that
 * request is pending, the field, the buttons and the closing of the dialog are locked. Success
 * closes the dialog; a declined review or a failure leaves it open with what was typed.
 */
import { useEffect, useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { RequestFailure } from '../../answers/answerOf.ts';
import { describeFailure } from '../../answers/describeFailure.ts';
import { ReviewDeclined, useSingleFlight } from '../../requests/index.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import {
  Alert,
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  ExactName,
  FieldHint,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  Input,
  Label,
  NoticeButton,
  PropertyRow,
  useToast,
} from '../../ui/index.ts';
import { folderOf } from '../../window/index.ts';
import { checkNewName, extensionChangeWarning, splitExtension } from './newObjectName.ts';
import { RenameProgress } from './RenameProgress.tsx';
import { useRenameObject } from './useRenameObject.ts';

/** From here on a copy takes long enough to say so. */
const RENAME_LARGE_OBJECT_BYTES = 100 * 1024 ** 2;

interface RenameObjectDialogProps {
  isOpen: boolean;
  onOpenChange: (open: boolean) => void;
  bucketName: string;
  objectKey: string;
  /** In bytes, when the size is known. */
  size?: number | undefined;
  /**
   * Called with the new key after a success, just before the dialog is asked to close.
   */
  onGone?: (newKey: string) => void;
}

/** Gives an object another name within its folder. Mount it anew for each opening. */
export function RenameObjectDialog({
  isOpen,
  onOpenChange,
  bucketName,
  objectKey,
  size,
  onGone,
}: RenameObjectDialogProps) {
  const { push } = useToast();
  const rename = useRenameObject();
  const prefix = folderOf(objectKey);
  const name = objectKey.slice(prefix.length);
  // The name is taken over on mounting only. If objectKey changed later, the field would still
  // hold the old name.
  const [typed, setTyped] = useState(name);
  /** Why S3 does not take the name that is typed now. */
  const [refusal, setRefusal] = useState('');
  const input = useRef<HTMLInputElement>(null);
  const id = useId();

  // Blanks at the ends are slips, unless the name has them already.
  const newName = typed === name ? name : typed.trim();
  // The folder is put back unchanged: for docs/report.pdf, typing summary.pdf gives
  // docs/summary.pdf.
  const destinationKey = prefix + newName;
  const isChanged = newName !== name;
  // The present name is not checked, so the dialog does not open with a fault in a name that the
  // object already has.
  const fault = isChanged ? checkNewName(newName, prefix) : undefined;
  // A fault comes first: the extension is a matter only for a name that could be used.
  const warning = isChanged && !fault ? extensionChangeWarning(name, newName) : undefined;
  const { extension } = splitExtension(name);

  const { run: submit, isPending } = useSingleFlight(async () => {
    setRefusal('');
    try {
      const { warning } = await rename({ bucketName, sourceKey: objectKey, destinationKey });
      // This warning belongs to a rename that succeeded, and hides the outer one about the
      // extension. It is shown for longer and in place of the plain success message.
      if (warning) push({ title: 'Renamed (with note)', message: warning, duration: 10_000 });
      else push({ variant: 'success', title: 'Renamed', message: `Renamed to "${newName}"` });
      onGone?.(destinationKey);
      onOpenChange(false);
    } catch (error) {
      // To decline is the user's own choice and no failure, so nothing is reported and the typed
      // name stays.
      if (error instanceof ReviewDeclined) return;
      // A taken name is put right in the field, so it is told there. Other failures are not about
      // what was typed and go to a toast.
      if (error instanceof RequestFailure && error.code === 'DestinationExists') setRefusal(error.message);
      else
        push({
          variant: 'error',
          title: 'Rename Failed',
          message: describeFailure('rename', objectKey, error),
        });
    }
  });
  const canSubmit = isChanged && !fault && !isPending;

  const type = (text: string) => {
    setTyped(text);
    // The refusal was about the name before this edit, and would be untrue of the new one.
    setRefusal('');
  };
  const keepExtension = () => {
    // The field must hold the new text before its basename is selected, since the selection is
    // measured on the field's value. With .pdf as the old extension, report.txt becomes report.pdf
    // here, and "report" is then selected.
    flushSync(() => type(splitExtension(newName).basename + extension));
    selectBasename(input.current);
  };
  // A name that was refused is typed anew.
  useEffect(() => {
    // A disabled field cannot take the focus, so this waits for the render in which the request is
    // over. It runs after mounting as well.
    if (!isPending) selectBasename(input.current);
  }, [isPending]);

  return (
    <Dialog open={isOpen} onOpenChange={(next) => !isPending && onOpenChange(next)}>
      <FramedDialogContent
        hideClose={isPending}
        onOpenAutoFocus={(event) => {
          // Keeps the dialog from choosing where the focus goes, so that the selected basename is
          // ready to be typed over.
          event.preventDefault();
          selectBasename(input.current);
        }}
      >
        <FramedDialogHeader>
          <DialogTitle>Rename Object</DialogTitle>
          <DialogDescription>
            S3 has no native rename, so we copy the object to the new key and then delete the original. The
            original is kept in place until the copy is verified.
          </DialogDescription>
        </FramedDialogHeader>
        <form
          className="contents"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load a page.
            event.preventDefault();
            // Enter comes through here too, so a changed extension needs a press of the button
            // that says "Rename anyway", which calls submit directly.
            if (canSubmit && !warning) void submit();
          }}
        >
          <DialogBody className="flex flex-col gap-4">
            {prefix && (
              <PropertyRow
                label="Folder"
                value={<ExactName name={prefix} className="block max-h-15 overflow-y-auto" />}
              />
            )}
            <div className="grid gap-1.5">
              <Label htmlFor={id}>New name</Label>
              <Input
                ref={input}
                id={id}
                value={typed}
                onChange={(event) => type(event.target.value)}
                disabled={isPending}
                spellCheck={false}
                autoComplete="off"
                aria-invalid={Boolean(fault || refusal)}
                aria-describedby={`${id}-fault`}
              />
              <div id={`${id}-fault`} className="empty:hidden">
                {fault && <FieldHint variant="error">{fault}</FieldHint>}
                {refusal && <FieldHint variant="error">{refusal}</FieldHint>}
              </div>
            </div>
            {size !== undefined && <PropertyRow label="Size" value={formatObjectSize(size)} />}
            {size !== undefined && size >= RENAME_LARGE_OBJECT_BYTES && !isPending && (
              <Alert variant="info" title="Large object">
                This file is {formatObjectSize(size)} — the copy may take a while. Keep this dialog open until
                it finishes; the original stays in place and is only removed after the copy is verified.
              </Alert>
            )}
            {warning && (
              <Alert variant="warning" title="File extension changed">
                {warning}
                {extension && (
                  <NoticeButton disabled={isPending} onClick={keepExtension}>
                    Keep "{extension}"
                  </NoticeButton>
                )}
              </Alert>
            )}
            {isPending && (
              <RenameProgress sourceKey={objectKey} destinationKey={destinationKey} size={size} />
            )}
          </DialogBody>
          <FramedDialogFooter>
            <Button variant="outline" disabled={isPending} onClick={() => onOpenChange(false)}>
              Cancel
            </Button>
            <Button
              {...(warning ? { variant: 'destructive', onClick: submit } : { type: 'submit' })}
              disabled={!canSubmit}
              loading={isPending}
              loadingText="Renaming..."
            >
              {warning ? 'Rename anyway' : 'Rename'}
            </Button>
          </FramedDialogFooter>
        </form>
      </FramedDialogContent>
    </Dialog>
  );
}

/** What is typed next replaces the name and keeps the extension. */
function selectBasename(input: HTMLInputElement | null): void {
  // With report.pdf in the field, characters 0 to 6 are selected. While there is no field yet,
  // input is null and nothing happens.
  input?.focus();
  input?.setSelectionRange(0, splitExtension(input.value).basename.length);
}
