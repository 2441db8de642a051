/*
 * Shows one object in a dialog, with its content, its state with the archive, a text editor and a
 * local proxy. The hooks hold the state and the component hands it to `PreviewBody`,
 * `PreviewActions` and the footer, whose buttons change with the editor. A second dialog, for
 * making a link, takes turns with the first: while it is open, the preview's queries are paused
 * but the proxy lives on. Closing goes through the editor, which can refuse.
 */
import { pressedLetter } from '@corvane/bridge/pressedLetter.ts';
import { useLayoutEffect, useState } from 'react';
import { useGlacierRestoreStatus } from '../../bucket-settings/index.ts';
import { useLocalProxy } from '../../edit-in-place/index.ts';
import {
  Button,
  Dialog,
  DialogDescription,
  DialogTitle,
  ExactName,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  focusSurface,
} from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { GatedPresignedUrlDialog } from '../share/PresignedUrlDialog.tsx';
import { isEditableText } from '../text-editor/isEditableText.ts';
import { useTextEditor } from '../text-editor/useTextEditor.ts';
import { PreviewActions } from './PreviewActions.tsx';
import { Fetching, PreviewBody } from './PreviewBody.tsx';
import { useContentOnceRestored } from './useContentOnceRestored.ts';
import { usePreviewObject } from './usePreviewObject.ts';

interface ItemPreviewModalProps
  extends Pick<
    ToolDialogProps,
    'isOpen' | 'onOpenChange' | 'bucketName' | 'items' | 'objectKey' | 'requestedAt' | 'openTool'
  > {
  /** With "proxy", the keyboard begins at the local object proxy. */
  tab?: ToolDialogProps['tab'];
}

/** A quick look at an object: what it is, what is in it, and what can be done with it. */
export function ItemPreviewModal({
  isOpen,
  onOpenChange,
  bucketName,
  items,
  objectKey,
  requestedAt,
  openTool,
  tab,
}: ItemPreviewModalProps) {
  /** The dialog that makes a link takes this one's place meanwhile, anew each time. */
  const [link, setLink] = useState({ isOpen: false, openings: 0 });
  // False while a link is made, which hides this dialog and also disables both queries below. When
  // it turns true again they are enabled anew, so changes made meanwhile can show.
  const isShown = isOpen && !link.isOpen;
  const object = { bucketName, key: objectKey };
  const preview = usePreviewObject(object, { enabled: isShown });
  const restoreStatus = useGlacierRestoreStatus(object, { enabled: isShown });
  useContentOnceRestored(preview, restoreStatus);
  // The proxy goes on while a link is made, as a film may be playing.
  const proxy = useLocalProxy(object, isOpen);
  const editor = useTextEditor(object);
  // Serves the Close button as well as Escape and the other ways out that the dialog reports. If
  // `leave` resolves to false, the parent is not told and the dialog stays open with its text.
  const close = async () => {
    if (await editor.leave()) onOpenChange(false);
  };
  // The success comes first, as there is no metadata to ask before it. An archived object is left
  // out even if its name and type are those of a text.
  const isEditable =
    preview.isSuccess &&
    !preview.data.metadata.isArchived &&
    isEditableText(objectKey, preview.data.metadata.mime);

  // The conditions of the two dialogs exclude each other, and both are closed once `isOpen` is
  // false. The count of openings is the link dialog's key, so each use starts with fresh state;
  // closing it keeps the count. The count also drops the opening time after the first link,
  // because the preview that comes back was not opened by that request.
  return (
    <>
      <Dialog open={isShown} onOpenChange={(open) => open || void close()}>
        <FramedDialogContent
          className={editor.isOpen ? 'h-full max-w-5xl' : 'max-w-dialog'}
          hideClose={editor.isSaving}
          onKeyDown={(event) => {
            // Ctrl+S or Cmd+S saves while the editor is open; any other key, or the same one
            // without the editor, goes its usual way.
            if (!editor.isOpen || !(event.metaKey || event.ctrlKey) || pressedLetter(event) !== 's') return;
            // Keeps the browser from answering the shortcut with its own saving of the page.
            event.preventDefault();
            void editor.save();
          }}
          // The dialog is for looking: the keyboard begins at itself, not at one of its buttons.
          onOpenAutoFocus={focusSurface}
        >
          <FramedDialogHeader>
            <DialogTitle>Preview</DialogTitle>
            <ExactName name={objectKey} className="wrap-anywhere max-h-15 overflow-y-auto pr-8" />
            <DialogDescription className="text-xs">
              Quick look at metadata and (if small & previewable) the object content.
              {link.openings === 0 && <OpeningTime since={requestedAt} />}
            </DialogDescription>
          </FramedDialogHeader>
          <PreviewBody
            object={object}
            preview={preview}
            restoreStatus={restoreStatus}
            onRestore={(storageClass) =>
              openTool('object-restore', {
                bucketName,
                items: items.map((item) => ({ ...item, storageClass })),
              })
            }
            editor={editor}
            proxy={proxy}
            startsAtProxy={tab === 'proxy'}
          />
          <FramedDialogFooter className="items-center">
            <div className="mr-auto flex items-center gap-1">
              <PreviewActions
                object={object}
                isThere={preview.isSuccess}
                onMakeLink={() => setLink(({ openings }) => ({ isOpen: true, openings: openings + 1 }))}
              />
              {preview.isSuccess && preview.isFetching && <Fetching />}
            </div>
            {editor.isOpen ? (
              <>
                <Button variant="outline" disabled={editor.isSaving} onClick={editor.leave}>
                  Cancel edit
                </Button>
                <Button
                  disabled={!editor.canSave}
                  loading={editor.isSaving}
                  loadingText="Saving…"
                  onClick={editor.save}
                >
                  Save object
                </Button>
              </>
            ) : (
              <>
                {isEditable && (
                  <Button
                    variant="outline"
                    loading={editor.isReading}
                    loadingText="Loading editor…"
                    onClick={editor.open}
                  >
                    Edit text
                  </Button>
                )}
                <Button variant="outline" onClick={close}>
                  Close
                </Button>
              </>
            )}
          </FramedDialogFooter>
        </FramedDialogContent>
      </Dialog>
      <GatedPresignedUrlDialog
        key={link.openings}
        isOpen={isOpen && link.isOpen}
        onOpenChange={(next) => setLink({ ...link, isOpen: next })}
        bucketName={bucketName}
        objectKey={objectKey}
      />
    </>
  );
}

/** The preview, begun at the local object proxy. */
export function LocalProxyPreview(props: ItemPreviewModalProps) {
  // `tab` stands after the spread, so it wins over one that the caller passes.
  return <ItemPreviewModal {...props} tab="proxy" />;
}

/** How long the dialog took to open. */
function OpeningTime({ since }: { since: number }) {
  const [time, setTime] = useState<number>();
  // Measured once the dialog is in the document but before it is painted, so the text does not pop
  // in later. `since` has to be on the clock of `performance.now()`: 1,200 against 1,234.56 gives
  // "34.6 ms". A start that lies ahead counts as 0.
  useLayoutEffect(() => setTime(Math.max(0, performance.now() - since)), [since]);
  // Compared with undefined, because a time of 0 is also to be shown.
  return time !== undefined && ` Shell opened in ${time.toFixed(1)} ms.`;
}
