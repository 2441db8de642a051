import { useEffect, useId, useRef } from 'react';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { Label, UrlField } from '../../ui/index.ts';

export interface Link {
  url: string;
  /** In milliseconds. */
  worksUntil: number;
  /** What the session that signed it has to do with its end. */
  endNote: string;
}

/** A new link, ready to be copied with one press. */
export function GeneratedLink({ url, worksUntil, endNote }: Link) {
  const copyButton = useRef<HTMLButtonElement>(null);
  const id = useId();
  useEffect(() => copyButton.current?.focus(), []);
  return (
    <section className="grid gap-1.5">
      <Label htmlFor={id}>Generated URL</Label>
      <UrlField
        id={id}
        label="Generated presigned URL"
        url={url}
        copied={{ title: 'URL Copied!', message: 'The presigned URL has been copied to your clipboard.' }}
        failed={{ message: 'Could not copy the URL to the clipboard.' }}
        copyButton={copyButton}
      />
      <p>
        Works until <time dateTime={new Date(worksUntil).toISOString()}>{formatDateTime(worksUntil)}</time>
        {endNote}.
      </p>
      <p className="text-muted text-xs">
        Copy it now; the bearer URL is shown only in this session and is not saved to local history.
      </p>
    </section>
  );
}
