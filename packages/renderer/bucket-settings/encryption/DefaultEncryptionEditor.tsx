import { visibleText } from '@corvane/bridge/visibleText.ts';
import { ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { useConnectionKey } from '../../connections/index.ts';
import { adviceFor } from '../../failures/index.ts';
import { obstacleOf } from '../../requests/index.ts';
import { Button, FieldHint, Spinner } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { describeDefaultEncryption } from './describeEncryption.ts';
import { EncryptionFields } from './EncryptionFields.tsx';
import { beginEncryptionForm, type EncryptionForm } from './encryptionForm.ts';
import { useBucketEncryption } from './useBucketEncryption.ts';

/** Shows a bucket's default encryption in one line, and changes it below that. */
export function DefaultEncryptionEditor({ bucketName }: { bucketName: string }) {
  const reading = useBucketEncryption(bucketName);
  const isReadOnly = useReadOnlyProfileGuard();
  const [begun, setBegun] = useState<EncryptionForm>();
  return (
    <section
      aria-label="Default encryption"
      className="grid max-h-1/2 shrink-0 gap-3 overflow-y-auto border-line border-b px-5 py-2.5"
    >
      <div className="flex items-start gap-2">
        <ShieldCheck aria-hidden className="my-1.5 size-4 shrink-0 text-muted" />
        <h3 className="shrink-0 py-1 font-medium">Default encryption</h3>
        <div className="wrap-anywhere min-w-0 flex-1 select-text text-pretty py-1">
          <EncryptionState reading={reading} />
        </div>
        {reading.isError ? (
          <Button variant="outline" size="sm" loading={reading.isFetching} onClick={() => reading.refetch()}>
            Retry
          </Button>
        ) : (
          <Button
            variant="outline"
            size="sm"
            // It stays, so that it can get the focus back.
            hidden={begun !== undefined}
            disabled={reading.isPending || isReadOnly}
            title={isReadOnly ? 'Read-only profile: changing bucket settings is disabled.' : undefined}
            onClick={() => !reading.isPending && setBegun(beginEncryptionForm(reading.data))}
          >
            Edit
          </Button>
        )}
      </div>
      {begun && (
        <EncryptionFields bucketName={bucketName} begun={begun} onClose={() => setBegun(undefined)} />
      )}
    </section>
  );
}

function EncryptionState({ reading }: { reading: ReturnType<typeof useBucketEncryption> }) {
  if (reading.isPending) {
    return (
      <span role="status" className="flex items-center gap-1.5 text-muted">
        <Spinner /> Checking…
      </span>
    );
  }
  if (reading.isError) {
    return (
      <div role="alert">
        <p className="text-danger">Couldn't read default encryption: {visibleText(reading.error.message)}</p>
        <ReadAdvice error={reading.error} />
      </div>
    );
  }
  return (
    <span data-testid="default-encryption-current" className="text-muted">
      {visibleText(describeDefaultEncryption(reading.data))}
    </span>
  );
}

function ReadAdvice({ error }: { error: Error }) {
  const { region } = useConnectionKey();
  const obstacle = obstacleOf(error);
  if (obstacle === 'unknown') return null;
  const permission = 's3:GetEncryptionConfiguration';
  return <FieldHint>{adviceFor(obstacle, { endpointUrl: undefined, region, permission })}</FieldHint>;
}
