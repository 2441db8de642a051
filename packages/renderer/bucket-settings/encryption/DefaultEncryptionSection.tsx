/*
 * Chooses by the connection: on AWS the editor, which reads and changes the setting, and on a
 * compatible server the same strip with a sentence that says why there is nothing to edit.
 */
import { useProviderCapabilities } from '../../connections/index.ts';
import { DefaultEncryptionEditor } from './DefaultEncryptionEditor.tsx';
import { EncryptionStrip } from './EncryptionStrip.tsx';

/** How a bucket encrypts what comes without a wish of its own. */
export function DefaultEncryptionSection({ bucketName }: { bucketName: string }) {
  const { isCompatible } = useProviderCapabilities();
  // The editor holds the hook that reads the encryption. As it is not mounted for a compatible
  // server, that server is not asked.
  if (!isCompatible) return <DefaultEncryptionEditor bucketName={bucketName} />;
  return (
    <EncryptionStrip
      state={
        <p data-testid="default-encryption-unavailable">
          S3-compatible providers configure server-side encryption in their own way, so Corvane edits default
          encryption only on AWS connections.
        </p>
      }
    />
  );
}
