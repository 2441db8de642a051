import type { DefaultEncryption } from '@corvane/bridge/bucket-settings/encryption.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { CopyButton, ItemName } from '../../ui/index.ts';
import { describeDefaultEncryption } from './describeEncryption.ts';

/** One line on how a bucket encrypts. A long key loses its middle there; the button beside it shows it whole. */
export function EncryptionText({ encryption }: { encryption: DefaultEncryption | null }) {
  const text = describeDefaultEncryption(encryption);
  const key = encryption?.kmsKeyId;
  const [before, after] = key ? text.split(key) : [text];
  if (!key || after === undefined) return visibleText(text);
  return (
    <div className="flex items-center whitespace-pre">
      <span>{before}</span>
      <span className="min-w-0">
        <ItemName name={key} />
      </span>
      <span>{after}</span>
      <span className="-my-0.5 ml-1">
        <CopyButton label="Copy KMS key" title={key} text={key} />
      </span>
    </div>
  );
}
