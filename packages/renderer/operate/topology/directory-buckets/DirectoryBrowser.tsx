/*
 * Lets the user walk through a directory bucket folder by folder and page by page, and look at the
 * beginning of a file, all without changing anything. Browser holds the place as a prefix and a
 * trail of page tokens; both go into the key of the reading, so each move leads to a reading of
 * its own. Picking a file mounts Preview, which reads that file separately.
 */
import { File, Folder, FolderUp } from 'lucide-react';
import { useState } from 'react';
import { SettingReading } from '../../../bucket-settings/index.ts';
import { useRead } from '../../../requests/index.ts';
import { formatObjectSize } from '../../../text/formatObjectSize.ts';
import { Button, ItemName, PageState } from '../../../ui/index.ts';
import { WorkbenchPanel } from '../../../workbench/index.ts';

interface Props {
  region: string;
  /**
   * Undefined until a bucket is picked in the list above; a hint is shown then and nothing is
   * read.
   */
  bucketName: string | undefined;
}

/** Looks into a directory bucket. Browse cannot, as it speaks to ordinary buckets only. */
export function DirectoryBrowser({ region, bucketName }: Props) {
  return (
    <WorkbenchPanel
      panel="directory-browser"
      title={bucketName ? `Files in ${bucketName}` : 'Browse a directory bucket'}
      description="To look at, not to change."
    >
      {bucketName ? (
        <Browser region={region} name={bucketName} />
      ) : (
        <p className="text-muted">Press Browse beside a directory bucket above.</p>
      )}
    </WorkbenchPanel>
  );
}

/**
 * Starts at the top of the bucket. It does not reset itself when the name changes, but relies on
 * StorageTopology, whose key for DirectoryBrowser has the Region and bucket in it and so mounts a
 * new one.
 */
function Browser({ region, name }: { region: string; name: string }) {
  // Either empty for the top of the bucket or a folder with its closing slash, such as “a/b/”.
  // Names in the list are cut by its length, so it has to be the exact beginning of each key.
  const [prefix, setPrefix] = useState('');
  // The tokens that led to the current page, one for each press of Next. The service only gives
  // the token of the following page, so going back needs this trail: on page 3 it is [t1, t2],
  // Previous leaves [t1], and that is page 2. An empty trail is the first page.
  const [tokens, setTokens] = useState<readonly string[]>([]);
  // The full key of the file in the preview. Turning a page leaves it, so a preview can belong to
  // a file of another page.
  const [shown, show] = useState<string>();
  const continuationToken = tokens.at(-1);
  // Everything that decides the answer is in the key. If the token were left out, two pages of a
  // folder would share one entry.
  const reading = useRead({
    key: ['directoryObjects', region, name, prefix, continuationToken],
    request: () => api.listDirectoryBucketObjects({ name, region, prefix, continuationToken }),
    reason: 'The folder could not be listed',
    isGlobal: true,
    staleTime: 0,
  });
  // Used for going down and up alike. The tokens have to be dropped with the prefix, since they
  // continue the listing of the folder that is left, and the preview closes because its file is no
  // longer in view.
  const open = (next: string) => {
    setPrefix(next);
    setTokens([]);
    show(undefined);
  };
  // Searches for the slash before the closing one, hence the start at length - 2. For “a/b/” it
  // finds index 1 and gives “a/”; for “a/” it finds none, and -1 + 1 cuts to an empty prefix, the
  // top. The button then shows the bucket's name instead.
  const parent = prefix.slice(0, prefix.lastIndexOf('/', prefix.length - 2) + 1);
  const row =
    'flex h-compact w-full items-center gap-2 rounded-md px-2 text-left hover:bg-hover aria-[current]:bg-selected';
  return (
    <SettingReading
      reading={reading}
      what="files of this bucket"
      permission="s3express:CreateSession"
      loadingText="Loading the folder"
    >
      {({ prefixes, objects, continuationToken: next }) => (
        <>
          {prefixes.length + objects.length === 0 && !prefix ? (
            <PageState variant="empty" title="The bucket is empty" />
          ) : (
            <ul aria-label="Files" className="max-h-80 overflow-y-auto rounded-lg border border-line p-1">
              {prefix && (
                <li>
                  <button type="button" className={row} onClick={() => open(parent)}>
                    <FolderUp aria-hidden className="size-4 text-muted" />
                    Up to {parent || name}
                  </button>
                </li>
              )}
              {prefixes.map((folder) => (
                <li key={folder}>
                  <button type="button" className={row} onClick={() => open(folder)}>
                    <Folder aria-hidden className="size-4 text-muted" />
                    <ItemName name={folder.slice(prefix.length)} />
                  </button>
                </li>
              ))}
              {objects.map(({ key, size }) => (
                <li key={key}>
                  <button
                    type="button"
                    aria-current={key === shown || undefined}
                    className={row}
                    onClick={() => show(key)}
                  >
                    <File aria-hidden className="size-4 text-muted" />
                    <span className="min-w-0 flex-1">
                      <ItemName name={key.slice(prefix.length)} />
                    </span>
                    <span className="text-muted tabular-nums">{formatObjectSize(size)}</span>
                  </button>
                </li>
              ))}
            </ul>
          )}
          {(next || tokens.length > 0) && (
            <div className="flex gap-2">
              <Button
                variant="outline"
                size="sm"
                disabled={tokens.length === 0}
                onClick={() => setTokens(tokens.slice(0, -1))}
              >
                Previous
              </Button>
              <Button
                variant="outline"
                size="sm"
                disabled={!next}
                onClick={() => setTokens([...tokens, next!])}
              >
                Next
              </Button>
            </div>
          )}
          {shown && <Preview key={shown} region={region} name={name} objectKey={shown} />}
        </>
      )}
    </SettingReading>
  );
}

/**
 * Shows the text that the bridge returns, and notes the full size if that is just a part. It is
 * keyed by the file where it is used, so another file gets a new preview.
 */
function Preview({ region, name, objectKey }: { region: string; name: string; objectKey: string }) {
  const reading = useRead({
    key: ['directoryObject', region, name, objectKey],
    request: () => api.readDirectoryBucketObject({ name, region, key: objectKey }),
    reason: 'The file could not be read',
    isGlobal: true,
    staleTime: 0,
  });
  return (
    <SettingReading
      reading={reading}
      what="file"
      permission="s3express:CreateSession"
      loadingText="Loading the file"
    >
      {({ content, truncated, size }) => (
        <section aria-label="Beginning of the file">
          <pre className="max-h-80 select-text overflow-auto rounded-md border border-line bg-canvas p-3 font-mono text-code">
            {content}
          </pre>
          {truncated && <p className="mt-1 text-muted text-xs">The beginning of {formatObjectSize(size)}</p>}
        </section>
      )}
    </SettingReading>
  );
}
