/*
 * Lists a bucket's unfinished uploads as cards within its settings and can abort them one at a
 * time. The read feeds `SettingReading`, which hands the uploads to the function inside it. A
 * card's button only stores its upload in `asked`; that opens the confirmation, and confirming
 * runs the abort through `useSettingChange`. For costs and bulk aborts the section closes the
 * settings and opens the separate dialog.
 */
import type { MultipartUpload } from '@corvane/bridge/bucket-settings/multipartUploads.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { RefreshCw, Trash2, Upload } from 'lucide-react';
import { useState } from 'react';
import { useRead } from '../../requests/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, ConfirmDialog, ExactName, InlineNotice, NoticeButton } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import type { SettingTabProps } from '../dialogs/TabbedDialog.tsx';
import { CardButton } from '../setting/CardButton.tsx';
import { Fact, Facts } from '../setting/Facts.tsx';
import { SettingCard } from '../setting/SettingCard.tsx';
import { SettingList } from '../setting/SettingList.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { useAbortListedUpload } from './useParkedUploads.ts';

type Props = Pick<SettingTabProps, 'bucketName' | 'openTool' | 'onClose'>;

/** A first look at the uploads to a bucket that nobody has finished. All of them, with what they cost, are in a dialog. */
export function MultipartUploadsSection({ bucketName, openTool, onClose }: Props) {
  // A read-only profile still sees the list and can refresh it; just the abort buttons are
  // disabled, with the reason shown above.
  const isReadOnly = useReadOnlyProfileGuard();
  // The bucket's name is part of the key, so that one bucket's list is not taken for another's.
  const reading = useRead({
    key: ['multipartUploads', bucketName],
    request: () => api.listMultipartUploads({ bucketName }),
    staleTime: 30_000,
  });
  const abort = useAbortListedUpload();
  // The upload waiting for a confirmation, kept whole because the question shows its key and the
  // abort needs its id too. Undefined means that no question is open.
  const [asked, setAsked] = useState<MultipartUpload>();
  // Key and id are optional in a listed upload, while the abort is given strings, hence the
  // defaults. The one `isPending` covers all cards, so no second abort can be started from another
  // card during the first.
  const { run, isPending } = useSettingChange(
    async ({ key = '', uploadId = '' }: MultipartUpload) => {
      await abort({ bucketName, key, uploadId });
      // The message passes the key through `visibleName`, as the button labels do, while the
      // request above takes the key unchanged.
      return { title: 'Aborted', message: `Aborted upload for ${visibleName(key)}` };
    },
    { title: 'Failed', permission: 's3:AbortMultipartUpload' },
  );
  // Closes the settings before the tool opens. The id has to match the one in
  // `multipartUploads.tool.ts`, and the bucket's name goes along so that the dialog scans the same
  // bucket.
  const showAll = () => {
    onClose();
    openTool('multipart-uploads', { bucketName });
  };
  // Cards are keyed by object key and upload id together, since two uploads may share an object
  // key. The notice appears only above a list that has entries: with 50 uploads and `isTruncated`
  // it says that these are the first 50, otherwise it has no title and just points to the costs.
  return (
    <SettingReading
      reading={reading}
      what="unfinished uploads"
      permission="s3:ListBucketMultipartUploads"
      loadingText="Loading multipart uploads..."
    >
      {({ uploads, isTruncated }) => (
        <>
          {isReadOnly && <ReadOnlyReason what="aborting uploads" />}
          <SettingList
            title="Incomplete Multipart Uploads"
            count={uploads.length}
            icon={Upload}
            nothing="No incomplete multipart uploads found."
            actions={
              <Button
                variant="outline"
                size="sm"
                loading={reading.isFetching}
                onClick={() => void reading.refetch()}
              >
                <RefreshCw aria-hidden />
                Refresh
              </Button>
            }
            notice={
              uploads.length > 0 && (
                <InlineNotice
                  title={isTruncated ? `These are the first ${formatCount(uploads.length)}` : undefined}
                >
                  {isTruncated ? 'The bucket has more. ' : ''}See what they cost, or abort many at once.
                  <NoticeButton onClick={showAll}>Show all with their costs</NoticeButton>
                </InlineNotice>
              )
            }
          >
            <ul className="grid gap-2">
              {uploads.map((upload) => (
                <SettingCard
                  key={`${upload.key} ${upload.uploadId}`}
                  name={<ExactName name={upload.key ?? ''} />}
                  actions={
                    <CardButton
                      label={`Abort upload of ${visibleName(upload.key ?? '')}`}
                      disabled={isReadOnly || isPending}
                      onClick={() => setAsked(upload)}
                    >
                      <Trash2 aria-hidden />
                    </CardButton>
                  }
                >
                  <Facts>
                    <Fact name="Initiated">{upload.initiated ? formatDateTime(upload.initiated) : '—'}</Fact>
                    <Fact name="Storage class">{upload.storageClass ?? 'STANDARD'}</Fact>
                    <Fact name="Upload ID">
                      <span className="font-mono text-xs">{upload.uploadId}</span>
                    </Fact>
                  </Facts>
                </SettingCard>
              ))}
            </ul>
          </SettingList>
          {asked && (
            <ConfirmDialog
              open
              onOpenChange={() => setAsked(undefined)}
              title="Abort multipart upload?"
              description={
                <p className="wrap-anywhere">
                  Aborting will discard all uploaded parts for <ExactName name={asked.key ?? ''} />. This
                  cannot be undone.
                </p>
              }
              confirmLabel="Abort"
              pendingLabel="Aborting…"
              isPending={isPending}
              onConfirm={async () => {
                // Has to be awaited: the question is drawn only while `asked` is set, so clearing
                // it earlier would take away the "Aborting…" state while the request is still
                // under way.
                await run(asked);
                setAsked(undefined);
              }}
            />
          )}
        </>
      )}
    </SettingReading>
  );
}
