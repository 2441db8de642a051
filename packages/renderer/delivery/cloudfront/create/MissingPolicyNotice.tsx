/*
 * Shows the bucket policy the user has to apply, with a button that copies it. The text comes
 * ready-made from the creation, and this component does not apply or check it.
 */
import { Copy } from 'lucide-react';
import { Button, InlineNotice, useCopyText } from '../../../ui/index.ts';
import type { MissingPolicy } from './useCreateDistribution.ts';

/** Lets the user finish by hand what the bucket's policy lacks. */
export function MissingPolicyNotice({ missing: { bucketName, text } }: { missing: MissingPolicy }) {
  const copy = useCopyText();
  // The shown text and the copied text are the same string. It stays selectable because the
  // message for a failed copy tells the user to select it by hand. The notice asks to merge into
  // an existing policy, since pasting over one would drop its other statements.
  return (
    <div className="grid gap-3">
      <InlineNotice variant="warning" title="Action required: paste this bucket policy">
        CloudFront cannot read your S3 origin until this policy is applied. Open the AWS console → S3 →{' '}
        <code>{bucketName}</code> → Permissions → Bucket policy, and paste this.{' '}
        <strong>If you already have a bucket policy</strong>, merge the statement below into the existing{' '}
        <code>Statement</code> array instead of replacing the whole document.
      </InlineNotice>
      <pre className="select-text overflow-x-auto rounded-md border border-line bg-canvas p-3 font-mono text-xs">
        {text}
      </pre>
      <Button
        variant="outline"
        className="justify-self-start"
        onClick={() =>
          copy(text, {
            copied: {
              title: 'Copied',
              message: 'Bucket policy copied — paste it in S3 → Permissions → Bucket policy',
            },
            failed: { message: 'Select and copy it manually.' },
          })
        }
      >
        <Copy aria-hidden />
        Copy policy
      </Button>
    </div>
  );
}
