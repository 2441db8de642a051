/*
 * Shows a URL in a read-only input that selects its whole text on focus, beside a button that
 * copies it. Whatever the caller passes beyond the named props goes on as notices to the function
 * from `useCopyText`.
 */
import { Copy } from 'lucide-react';
import type { Ref } from 'react';
import { Button } from './Button.tsx';
import { Input } from './Input.tsx';
import { type CopyNotices, useCopyText } from './useCopyText.ts';

interface UrlFieldProps extends CopyNotices {
  id?: string;
  /** Its accessible name. */
  label: string;
  url: string;
  /**
   * Lets the caller reach the button, for instance to focus it.
   */
  copyButton: Ref<HTMLButtonElement>;
}

/** An address that was made for the user, to be copied with one press. */
export function UrlField({ id, label, url, copyButton, ...notices }: UrlFieldProps) {
  const copyText = useCopyText();
  return (
    <div className="flex gap-2">
      <Input
        id={id}
        readOnly
        value={url}
        aria-label={label}
        className="font-mono text-code"
        onFocus={(event) => event.target.select()}
      />
      <Button ref={copyButton} onClick={() => copyText(url, notices)}>
        <Copy aria-hidden />
        Copy URL
      </Button>
    </div>
  );
}
