import { useProviderCapabilities } from '../../connections/index.ts';
import { InlineNotice } from '../../ui/index.ts';
import { DefaultEncryptionEditor } from './DefaultEncryptionEditor.tsx';

/** How a bucket encrypts what comes without a wish of its own: a strip under the header of a dialog. */
export function DefaultEncryptionSection({ bucketName }: { bucketName: string }) {
  const { isCompatible } = useProviderCapabilities();
  if (!isCompatible) return <DefaultEncryptionEditor bucketName={bucketName} />;
  return (
    <InlineNotice
      title="Default encryption"
      data-testid="default-encryption-unavailable"
      className="mx-5 mt-4 shrink-0"
    >
      S3-compatible providers configure server-side encryption in their own way, so Corvane edits default
      encryption only on AWS connections.
    </InlineNotice>
  );
}
