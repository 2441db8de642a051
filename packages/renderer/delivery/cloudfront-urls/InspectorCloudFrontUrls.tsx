/*
 * Shows where CloudFront serves one object, from the routes useCloudFrontKeyUrls has read for its
 * bucket. Without routes there is no section at all; with routes that do not lead to the key a
 * hint takes the place of the list; otherwise each address gets a row to copy or open it.
 */
import { ExternalLink } from 'lucide-react';
import { Badge, CopyButton, IconButton, Section } from '../../ui/index.ts';
import { openExternalLink } from '../../window/index.ts';
import type { CloudFrontUrl } from './cloudFrontUrlsForKey.ts';
import { useCloudFrontKeyUrls } from './useCloudFrontKeyUrls.ts';

interface Props {
  bucketName: string;
  objectKey: string;
}

/** The addresses at which CloudFront serves an object; nothing when no distribution comes to its bucket. */
export function InspectorCloudFrontUrls({ bucketName, objectKey }: Props) {
  const { hasRoutes, urlsFor } = useCloudFrontKeyUrls(bucketName);
  // Routes also count as absent while they are first read and when that read fails, so neither a
  // spinner nor an error appears here.
  if (!hasRoutes) return null;
  // No address is listed twice, as cloudFrontUrlsForKey collects them in a map by URL; that lets
  // the URL serve as the React key below.
  const urls = urlsFor(objectKey);
  return (
    <Section title="CloudFront URLs" count={urls.length || undefined}>
      {urls.length > 0 ? (
        <ul aria-label="CloudFront URLs for this object" className="space-y-1">
          {urls.map((each) => (
            <UrlRow key={each.url} {...each} />
          ))}
        </ul>
      ) : (
        <p className="text-muted text-xs">
          This bucket is a CloudFront origin, but no distribution routes this key to it (check the origin path
          and cache behaviors).
        </p>
      )}
    </Section>
  );
}

/**
 * Addresses of disabled distributions are listed too, so the badge is what tells them from working
 * ones.
 */
function UrlRow({ url, distributionId, isAlias, enabled }: CloudFrontUrl) {
  return (
    <li className="flex items-center gap-1">
      <div className="min-w-0 flex-1">
        <div title={url} className="select-text truncate font-mono text-code">
          {url}
        </div>
        <div className="flex min-h-5 items-center gap-1.5 text-muted text-xs">
          <span className="select-text">{distributionId}</span>
          {isAlias && <Badge variant="outline">alias</Badge>}
          {!enabled && <Badge variant="warning">disabled</Badge>}
        </div>
      </div>
      <CopyButton
        label={`Copy ${url}`}
        title="Copy"
        text={url}
        message="CloudFront URL copied to clipboard."
      />
      <IconButton
        label={`Open ${url}`}
        title="Open in browser"
        className="size-6"
        onClick={() => openExternalLink(url)}
      >
        <ExternalLink className="text-muted" />
      </IconButton>
    </li>
  );
}
