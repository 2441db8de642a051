/*
 * Sums up below the editor what the program works with: the Region, the bucket, the chosen object
 * and the bucket's website address. The Region and the object come from `useSnippet`, so they
 * follow the choices made above, while the website is read here. The object and the website are
 * left out, with their separating dots, when there is none.
 */
import { Globe } from 'lucide-react';
import { useBucketWebsite } from '../../bucket-settings/index.ts';
import { Badge, CopyButton, ItemName, ToolDialogStatusBar } from '../../ui/index.ts';
import type { SnippetSubject, useSnippet } from './useSnippet.ts';

type Props = Pick<SnippetSubject, 'bucketName'> & { snippet: ReturnType<typeof useSnippet> };

/** Where the program works, and with what. */
export function SnippetStatus({ bucketName, snippet: { region, targetKey } }: Props) {
  const website = useBucketWebsite(bucketName);
  // Stays false while the website is being read and after a failure, so the bar simply shows no
  // address then, and no error.
  const websiteUrl = website.isSuccess && website.data.websiteUrl;
  return (
    <ToolDialogStatusBar>
      <Badge variant="secondary">Region: {region}</Badge>
      <span aria-hidden>•</span>
      <ItemName name={bucketName} />
      {targetKey && (
        <>
          <span aria-hidden>•</span>
          <div title={targetKey} className="max-w-50">
            <ItemName name={targetKey} />
          </div>
        </>
      )}
      {websiteUrl && (
        <>
          <span aria-hidden>•</span>
          <div className="group flex min-w-0 items-center gap-1">
            <Globe aria-hidden className="size-3.5 shrink-0" />
            <span title={websiteUrl} className="max-w-75 truncate">
              {websiteUrl}
            </span>
            <span className="opacity-0 focus-within:opacity-100 group-hover:opacity-100">
              <CopyButton
                label="Copy website URL"
                text={websiteUrl}
                message="Website URL copied to clipboard."
                failure="Could not copy URL to clipboard."
              />
            </span>
          </div>
        </>
      )}
    </ToolDialogStatusBar>
  );
}
