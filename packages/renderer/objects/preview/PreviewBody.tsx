import type { ObjectAddress, PreviewMetadata } from '@corvane/bridge/objects/browsing.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { RestoreStatusBanner, type useGlacierRestoreStatus } from '../../bucket-settings/index.ts';
import { LocalObjectProxy, type useLocalProxy } from '../../edit-in-place/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { DialogBody, InlineNotice, NoticeButton, PropertyRow, Separator, Spinner } from '../../ui/index.ts';
import { TextEditorView } from '../text-editor/TextEditorView.tsx';
import type { TextEditor } from '../text-editor/useTextEditor.ts';
import { ObjectContentView } from './ObjectContentView.tsx';
import type { usePreviewObject } from './usePreviewObject.ts';

interface Props {
  object: ObjectAddress;
  preview: ReturnType<typeof usePreviewObject>;
  restoreStatus: ReturnType<typeof useGlacierRestoreStatus>;
  onRestore: (storageClass: string) => void;
  editor: TextEditor;
  proxy: ReturnType<typeof useLocalProxy>;
  /** Begins at the local object proxy, with the keyboard in it. */
  startsAtProxy: boolean;
}

/** What is known of an object, what is in it, and a way to hand it to another program. */
export function PreviewBody({
  object,
  preview,
  restoreStatus,
  onRestore,
  editor,
  proxy,
  startsAtProxy,
}: Props) {
  /** An unknown restore status matters for archived objects only. What cannot be read at all says so itself. */
  const hasRestoreNotice = restoreStatus.isSuccess || (preview.isSuccess && preview.data.metadata.isArchived);
  return (
    // In the reverse direction the body is scrolled to its end, and stays there while the content above gets its size.
    <DialogBody className={`flex min-h-72 ${startsAtProxy ? 'flex-col-reverse' : 'flex-col'}`}>
      <div className={editor.isOpen ? 'flex min-h-0 flex-1 flex-col' : 'mb-auto'}>
        {hasRestoreNotice && (
          <RestoreStatusBanner
            status={restoreStatus}
            hideActiveStorage
            onRestore={onRestore}
            className="mb-4"
          />
        )}
        {preview.isPending && (
          <div className="grid min-h-62 place-content-center">
            <Fetching />
          </div>
        )}
        {preview.isError && (
          <InlineNotice variant="danger" className="mb-4">
            {messageOf(preview.error, 'Unable to preview this object.')}
            <NoticeButton
              disabled={preview.isFetching}
              onClick={() => {
                void preview.refetch();
                void restoreStatus.refetch();
              }}
            >
              Retry preview
            </NoticeButton>
          </InlineNotice>
        )}
        {preview.isSuccess && (
          <>
            <ObjectFacts metadata={preview.data.metadata} />
            <Separator className="my-4" />
          </>
        )}
        {/* What is typed stays in sight, whatever has become of the object. */}
        {editor.isOpen ? (
          <TextEditorView editor={editor} />
        ) : (
          preview.isSuccess && (
            <>
              {editor.fault && (
                <InlineNotice variant="danger" className="mb-4">
                  {editor.fault}
                </InlineNotice>
              )}
              <ObjectContentView
                key={preview.data.metadata.etag}
                objectKey={object.key}
                metadata={preview.data.metadata}
                previewData={preview.data.previewData}
              />
            </>
          )
        )}
        {/* One that runs can be stopped, whatever has become of the object. */}
        {((preview.isSuccess && !editor.isOpen) || proxy.state.proxy) && (
          <>
            <Separator className="my-4" />
            <LocalObjectProxy proxy={proxy} isFocused={startsAtProxy} />
          </>
        )}
      </div>
    </DialogBody>
  );
}

/** Says that the object is being read. */
export function Fetching() {
  return (
    <p role="status" className="flex items-center gap-2 text-muted">
      <Spinner />
      Fetching object…
    </p>
  );
}

function ObjectFacts({ metadata: { size, mime, lastModified, etag } }: { metadata: PreviewMetadata }) {
  return (
    <div className="flex flex-wrap gap-x-6">
      <PropertyRow multiline label="Size" value={formatObjectSize(size)} />
      <PropertyRow multiline label="MIME type" value={mime} />
      <PropertyRow multiline label="Last modified" value={lastModified && formatDateTime(lastModified)} />
      <PropertyRow multiline label="ETag" value={etag} mono />
    </div>
  );
}
