/*
 * Ties one reading of the bucket's default encryption to a strip that shows it, a button and a
 * form. The reading decides which button there is, Retry after a failure and Edit otherwise, and
 * the form exists only while `begun` is set. Edit is held back during a read, so the form starts
 * from what was read last.
 */
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { adviceFor, problemOf } from '../../failures/index.ts';
import { Button, FieldHint, Spinner } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { EncryptionFields } from './EncryptionFields.tsx';
import { EncryptionStrip } from './EncryptionStrip.tsx';
import { EncryptionText } from './EncryptionText.tsx';
import { beginEncryptionForm, type EncryptionForm } from './encryptionForm.ts';
import { useBucketEncryption } from './useBucketEncryption.ts';

/** Shows a bucket's default encryption in one line, and changes it below that. */
export function DefaultEncryptionEditor({ bucketName }: { bucketName: string }) {
  const reading = useBucketEncryption(bucketName);
  const isReadOnly = useReadOnlyProfileGuard();
  // What the form began with, or `undefined` while it is closed. It is a copy taken at the click,
  // so a later read does not change a form that is open.
  const [begun, setBegun] = useState<EncryptionForm>();
  return (
    <EncryptionStrip
      state={<EncryptionState reading={reading} />}
      action={
        reading.isError ? (
          <Button variant="outline" size="sm" loading={reading.isFetching} onClick={() => reading.refetch()}>
            Retry
          </Button>
        ) : (
          <Button
            variant="outline"
            size="sm"
            // The button stays mounted, so that it can get the focus back.
            hidden={begun !== undefined}
            // The form would begin with what may be old.
            disabled={reading.isFetching || isReadOnly}
            title={isReadOnly ? 'Read-only profile: changing bucket settings is disabled.' : undefined}
            onClick={() => !reading.isPending && setBegun(beginEncryptionForm(reading.data))}
          >
            Edit
          </Button>
        )
      }
    >
      {begun && (
        <EncryptionFields bucketName={bucketName} begun={begun} onClose={() => setBegun(undefined)} />
      )}
    </EncryptionStrip>
  );
}

function EncryptionState({ reading }: { reading: ReturnType<typeof useBucketEncryption> }) {
  // A reread after a success counts as checking as well, so an old value does not pass for the
  // present one. As long as the query still reports an error, that stays in sight while it is read
  // again.
  if (reading.isPending || (reading.isFetching && !reading.isError)) {
    return (
      <span role="status" className="flex items-center gap-1.5">
        <Spinner /> Checking…
      </span>
    );
  }
  if (reading.isError) {
    // The permission is handed over so that the advice can name it. There may be no advice, and
    // then the error stands alone.
    const advice = adviceFor(problemOf(reading.error), 's3:GetEncryptionConfiguration');
    return (
      <div role="alert">
        <p className="text-danger">Couldn't read default encryption: {visibleText(reading.error.message)}</p>
        {advice && <FieldHint>{advice}</FieldHint>}
      </div>
    );
  }
  return (
    <div data-testid="default-encryption-current">
      <EncryptionText encryption={reading.data} />
    </div>
  );
}
