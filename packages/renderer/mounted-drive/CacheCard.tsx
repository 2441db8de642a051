/*
 * Shows one cache with the files that have not reached S3, and lets the user send them or delete
 * the cache. Both buttons go through the shared actions, which may come back with a question; the
 * card then offers the second step for it. Passwords live in the card alone and are handed over
 * with an upload.
 */
import type { DriveCache } from '@corvane/bridge/mounted-drive/drives.ts';
import { useState } from 'react';
import { Button, CollapsibleSection, ExactName, Input } from '../ui/index.ts';
import { shortestPassword } from './driveForm.ts';
import type { DriveActions } from './useDriveActions.ts';

/** What a drive has left on this computer. */
export function CacheCard({ cache, actions }: { cache: DriveCache; actions: DriveActions }) {
  // An active cache can be neither uploaded nor cleared from here. The list in unsent may be
  // shorter than pendingUploads: with 5 pending and 3 listed, the section ends with "and 2 more".
  const { cacheId, bucket, prefix, pendingUploads, unsent, active, encrypted } = cache;
  const { question, isBusy } = actions;
  // Undefined until an upload of an encrypted cache asks for them, which is also what keeps the
  // fields hidden.
  const [passwords, setPasswords] = useState<{ cryptPassword: string; cryptSaltPassword: string }>();
  // The question may concern another cache, so the id has to match as well. While "delete-unsent"
  // is open here, the clear button makes the same call but names the number of files that would be
  // lost.
  const isAsked = (kind: 'delete-unsent' | 'other-sign-in') =>
    question?.kind === kind && question.cacheId === cacheId;
  const files = `${pendingUploads} ${pendingUploads === 1 ? 'file' : 'files'}`;
  // Passwords not yet asked for do not count as missing, or the first click that opens the fields
  // would be blocked. The salt password is not measured, as it may be left empty.
  const isPasswordMissing = passwords !== undefined && passwords.cryptPassword.length < shortestPassword;
  const upload = (useCurrentSignIn = false) => {
    // For an encrypted cache the first click just opens the fields and sends nothing. Upload now
    // then stays disabled until the password is long enough, and the next click sends both. A
    // cache without encryption is sent at once, with passwords undefined.
    if (encrypted && !passwords) setPasswords({ cryptPassword: '', cryptSaltPassword: '' });
    else void actions.upload(cache, passwords, useCurrentSignIn);
  };
  // Serves as the visible title and as the accessible name of the group.
  const name = `${bucket}/${prefix}`;
  return (
    // biome-ignore lint/a11y/useSemanticElements: no list item has a name.
    <div
      role="group"
      aria-label={`Cache for ${name}`}
      className="grid gap-2 rounded-md border border-line px-3 py-2.5"
    >
      <div className="flex flex-wrap items-start gap-3">
        <div className="min-w-48 flex-1">
          <div className="wrap-anywhere font-medium">
            <ExactName name={name} />
          </div>
          <p className="wrap-anywhere select-text text-muted text-xs">
            {cache.mountPath} · {(cache.sizeBytes / 2 ** 20).toFixed(1)} MiB · expires after{' '}
            {cache.cacheMaxAgeHours}h{cache.identityLabel && ` · ${cache.identityLabel}`}
          </p>
          {pendingUploads > 0 && (
            <p className="text-warning text-xs">
              {files} {pendingUploads === 1 ? 'has' : 'have'} not reached S3 yet
            </p>
          )}
        </div>
        <div className="flex flex-wrap gap-2">
          {isAsked('other-sign-in') && (
            <Button variant="outline" size="sm" disabled={isBusy} onClick={() => upload(true)}>
              Upload with the current sign-in
            </Button>
          )}
          {pendingUploads > 0 && (
            <Button size="sm" disabled={isBusy || active || isPasswordMissing} onClick={() => upload()}>
              Upload now
            </Button>
          )}
          <Button
            variant="destructive"
            size="sm"
            disabled={isBusy || active}
            onClick={() => void actions.clear(cache)}
          >
            {isAsked('delete-unsent')
              ? `Delete cache and ${pendingUploads} unsent ${pendingUploads === 1 ? 'file' : 'files'}`
              : 'Clear cache'}
          </Button>
        </div>
      </div>
      {passwords && pendingUploads > 0 && (
        <div className="grid gap-2 sm:grid-cols-2">
          <Input
            type="password"
            autoComplete="off"
            placeholder="Encryption password"
            aria-label="Encryption password for unsent files"
            value={passwords.cryptPassword}
            onChange={({ target }) => setPasswords({ ...passwords, cryptPassword: target.value })}
          />
          <Input
            type="password"
            autoComplete="off"
            placeholder="Filename salt password, if you set one"
            aria-label="Salt password for unsent files"
            value={passwords.cryptSaltPassword}
            onChange={({ target }) => setPasswords({ ...passwords, cryptSaltPassword: target.value })}
          />
        </div>
      )}
      {unsent.length > 0 && (
        <CollapsibleSection title="Files that wait" className="text-xs">
          <ul className="grid max-h-40 gap-1 overflow-auto">
            {unsent.map(({ path, problem }) => (
              <li key={path} className="wrap-anywhere select-text">
                <ExactName name={path} />
                {problem && <span className="text-muted"> · {problem}</span>}
              </li>
            ))}
            {pendingUploads > unsent.length && (
              <li className="text-muted">and {pendingUploads - unsent.length} more</li>
            )}
          </ul>
        </CollapsibleSection>
      )}
    </div>
  );
}
