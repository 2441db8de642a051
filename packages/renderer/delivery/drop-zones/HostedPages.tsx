/*
 * Lists the hosted pages of one zone, with the means to copy, open or remove each. The zone's
 * `hostedKeys` decide which entries appear, and `hostedPages` adds the address and end time where
 * they are known. Removal is left to the caller through `onRemove`, while `actions` tells which
 * removal is running. Below an address, `LinkEnd` compares the link's end with the zone's own and
 * warns when the link ends first.
 */
import type { ListedDropZone } from '@corvane/bridge/delivery/dropZones.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { Button, useCopyText } from '../../ui/index.ts';
import { openExternalLink } from '../../window/index.ts';
import type { Actions } from './useActions.ts';

interface Props {
  zone: ListedDropZone;
  /**
   * A Remove button shows its spinner while an action named `unhost ` plus the key is running, so
   * the code that removes the page must use that same name.
   */
  actions: Actions;
  onRemove: (zone: ListedDropZone, key: string) => void;
}

/** The pages of a zone that stand in its bucket, and until when each takes files. */
export function HostedPages({ zone, actions, onRemove }: Props) {
  const copyText = useCopyText();
  // Both fields may be absent. A key without an entry in `hostedPages` is shown as the bare key,
  // with neither Copy nor Open, but it can still be removed.
  const { hostedKeys = [], hostedPages = {} } = zone;
  const copy = (url: string) =>
    copyText(url, {
      copied: { title: 'URL copied', message: url },
      failed: { title: 'Copy failed', message: 'Clipboard not available.' },
    });
  return (
    <section className="mt-2.5 grid gap-1.5 border-line border-t pt-2.5">
      <h4 className="font-medium text-xs">
        {hostedKeys.length > 1 ? 'Hosted pages on S3' : 'Hosted page on S3'}
      </h4>
      {hostedKeys.map((key) => {
        // The empty object lets the destructuring work for a key that has no entry; both values
        // are then undefined.
        const { url, endsAt } = hostedPages[key] ?? {};
        return (
          <div key={key} className="grid gap-1">
            {url ? (
              <button
                type="button"
                title={`${url}\n\nClick to copy`}
                className="truncate rounded-sm text-left font-mono text-code hover:text-accent"
                onClick={() => copy(url)}
              >
                {url}
              </button>
            ) : (
              <span className="truncate font-mono text-code">{key}</span>
            )}
            {endsAt && <LinkEnd endsAt={endsAt} expiresAt={zone.expiresAt} />}
            <div className="flex gap-1.5">
              {url && (
                <>
                  <Button size="sm" variant="outline" onClick={() => copy(url)}>
                    Copy URL
                  </Button>
                  <Button size="sm" variant="outline" onClick={() => openExternalLink(url)}>
                    Open
                  </Button>
                </>
              )}
              <Button
                size="sm"
                variant="ghost"
                className="ml-auto text-danger"
                title="Remove this hosted page from S3 (zone stays active)"
                loading={actions.isRunning(`unhost ${key}`)}
                onClick={() => onRemove(zone, key)}
              >
                Remove
              </Button>
            </div>
          </div>
        );
      })}
    </section>
  );
}

/** Says when a link really ends: the keys that have signed it may do so before the zone. */
function LinkEnd({ endsAt, expiresAt }: { endsAt: string; expiresAt: string }) {
  // Judged when rendering, so the wording moves from "takes files only until" to "has taken no
  // more files since" at the next render after the end.
  const hasEnded = Date.parse(endsAt) <= Date.now();
  // Compares text, which gives the order in time as long as both are ISO timestamps of the same
  // form and zone. A link that ends in one day on a zone that ends in two is early and gets the
  // warning; equal times are not early.
  const isEarly = endsAt < expiresAt;
  if (!isEarly) return <p className="text-muted text-xs">Takes files until {formatDateTime(endsAt)}.</p>;
  return (
    <p className="text-warning text-xs">
      {hasEnded ? 'This link has taken no more files since' : 'This link takes files only until'}{' '}
      {formatDateTime(endsAt)}, when the session that signed it ends. Host the page again after a new sign-in.
    </p>
  );
}
