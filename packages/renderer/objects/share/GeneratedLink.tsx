import { Copy } from 'lucide-react';
import { useEffect, useId, useRef } from 'react';
import { formatDateTime } from '../../formatDateTime.ts';
import { Button, Input, Label, useCopyText } from '../../ui/index.ts';

export interface Link {
  url: string;
  /** In milliseconds. */
  worksUntil: number;
  /** What the session that signed it has to do with its end. */
  endNote: string;
}

/** A new link, ready to be copied with one press. */
export function GeneratedLink({ url, worksUntil, endNote }: Link) {
  const copyText = useCopyText();
  const copy = useRef<HTMLButtonElement>(null);
  const id = useId();
  useEffect(() => copy.current?.focus(), []);
  return (
    <section className="grid gap-1.5">
      <Label htmlFor={id}>Generated URL</Label>
      <div className="flex gap-2">
        <Input
          id={id}
          readOnly
          value={url}
          aria-label="Generated presigned URL"
          className="font-mono text-code"
          onFocus={(event) => event.target.select()}
        />
        <Button
          ref={copy}
          onClick={() =>
            copyText(url, 'the URL', {
              title: 'URL Copied!',
              message: 'The presigned URL has been copied to your clipboard.',
            })
          }
        >
          <Copy aria-hidden />
          Copy URL
        </Button>
      </div>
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
