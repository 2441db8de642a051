/*
 * Answers the window's requests about drop zones: keeping their entries, building and hosting
 * their upload pages, and setting up the bucket for them. A request first passes through
 * account(), directly or by way of zoneOf() and bucketOf(), so nothing happens without a signed-in
 * account. Pages come from signPage(), whether they are shown, saved to disk or hosted. The
 * entries in the store are the shared state, and their hostedKeys say which pages lie in the
 * bucket; whatever puts up or deletes a page has to keep that list true.
 */
import { homedir } from 'node:os';
import { join } from 'node:path';
import { type DropZone, dropZoneRequests, type RemovedPages } from '@corvane/bridge/delivery/dropZones.ts';
import type { RequestRegistry, Shell, ShellWindow } from '@corvane/shell';
import { replaceFile } from '@corvane/shell/storage/replaceFile.ts';
import { holdClient, type S3ClientManager, type SignIn } from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireBucketName, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { partitionOfBucket, toBucketArn } from '../../s3/bucketArn.ts';
import { DropZoneStore } from './dropZoneStore.ts';
import { listUploads } from './listUploads.ts';
import { makeZone, requireZone } from './newZone.ts';
import {
  type Bucket,
  checkPublicAccess,
  ensurePublicAccess,
  refusePublicPlace,
  revokePublicAccess,
} from './pageAccess.ts';
import { type Signed, signForm } from './signForm.ts';
import { buildUploadPage } from './uploadPage.ts';
import { allowsUploads, allowUploads, forbidUploads } from './zoneCors.ts';
import { keyPrefixOf } from './zoneKeys.ts';
import { deletePages, pageKeyOf, putPage, untilOpen, withPages } from './zonePages.ts';

interface DropZoneServices {
  shell: Pick<Shell, 'settings'> & { dialogs: Pick<Shell['dialogs'], 'showSaveDialog'> };
  clients: S3ClientManager;
  identity: Pick<SignIn['identity'], 'accountIdentifiers' | 'currentOwner'>;
  /**
   * Asked anew for each dialog, as the window may be gone by then.
   */
  getMainWindow(): ShellWindow | null;
  /** How long a new page may take until everybody can open it, in milliseconds. */
  longestWait?: number;
}

const day = 86_400_000;

/** Lets the window make pages through which others upload into a bucket, and look after them. */
export function registerDropZones(requests: RequestRegistry, services: DropZoneServices): void {
  const { shell, clients, identity, getMainWindow, longestWait = 30_000 } = services;
  const store = new DropZoneStore(shell);

  // Runs for each request, so that a change of account counts at once. The list it returns has at
  // least one identifier, on which dropZonesCreate relies when it takes the first.
  const account = () => {
    if (!identity.currentOwner()) throw codedError('NotLoggedIn', 'Not logged in.');
    const identifiers = identity.accountIdentifiers();
    if (!identifiers.length) throw codedError('NoAccount', 'Account identifier not available.');
    return identifiers;
  };
  const zoneOf = (id: unknown) => {
    const owner = account();
    requireInput(isFilled(id), 'id is required');
    return store.get(owner, id);
  };
  const bucketOf = (bucketName: unknown): Bucket => {
    // Called only for its checks: a bucket needs a signed-in account too, though no zone is looked
    // up.
    account();
    requireInput(isFilled(bucketName), 'bucketName required');
    const name = bucketName.trim();
    requireBucketName(name);
    return {
      client: holdClient(services),
      bucketName: name,
      // Worked out only when it is called, since the partition is known only after S3 was asked
      // about the bucket. Calling it here would be too early.
      arn: () => toBucketArn(name, partitionOfBucket(clients, name)),
    };
  };

  /** Signs a page anew, unless nobody could use it, or everybody read what it brings. */
  const signPage = async (zone: DropZone, bucket: Bucket): Promise<Signed & { html: string }> => {
    // Comes first, so that a disabled or expired zone costs no request.
    refuseUnusable(zone);
    const client = holdClient(services);
    const region = await clients.locateBucket(zone.bucketName);
    // Checked at every signing and not just when the zone is made: the bucket policy may have been
    // opened since.
    await refusePublicPlace(bucket, zone);
    const signed = await signForm(client(region), zone, clients.getCredentialsExpiresAt());
    return { ...signed, html: await buildUploadPage(zone, signed) };
  };

  /** Deletes pages of a zone. Those that are still there stay listed. */
  const removePages = async (zone: DropZone, keys = zone.hostedKeys ?? []): Promise<RemovedPages> => {
    if (!keys.length) return { pagesDeleted: 0, errors: [] };
    const removed = await deletePages(holdClient(services), zone.bucketName, keys);
    const isThere = (key: string) => !keys.includes(key) || removed.errors.some((error) => error.key === key);
    // Works on the entry as it is now, not on the zone passed in, so pages noted during the
    // deletion are kept. With a, b and c listed, a and b to be deleted and b failing, b and c
    // stay.
    store.change(zone.id, (now) => withPages(now, (now.hostedKeys ?? []).filter(isThere)));
    return removed;
  };

  const handlers = logged<typeof dropZoneRequests>({
    dropZonesList: () =>
      answerCoded('Failed to list drop zones', () => ({
        zones: store.list(account()).map((zone) => ({
          ...zone,
          expired: hasExpired(zone),
          keyPrefix: keyPrefixOf(zone),
        })),
      })),

    dropZonesCreate: (input) =>
      answerCoded('Failed to create drop zone', async () => {
        const owner = account();
        requireZone(input);
        // Refuses early, before any request goes out. It is repeated right before add(), because
        // another zone may have been added during the waits in between.
        store.refuseMore(owner);
        const bucket = bucketOf(input.bucketName);
        // Not being able to locate the bucket does not stop the creation; the region from the
        // input is used then.
        const region = await clients.locateBucket(bucket.bucketName).catch(() => input.region);
        const zone = makeZone(input, { region, accountIdentifier: owner[0]! });
        await refusePublicPlace(bucket, zone);
        store.refuseMore(owner);
        store.add(zone);
        return { zone };
      }),

    dropZonesSetEnabled: ({ id, enabled }) =>
      answerCoded('Failed to update drop zone', async () => {
        const zone = zoneOf(id);
        requireInput(typeof enabled === 'boolean', 'enabled (boolean) is required');
        const disabledAt = new Date().toISOString();
        // Both old marks are dropped in either case: enabling leaves none behind, and disabling
        // writes a new time.
        store.change(zone.id, ({ disabled: _, disabledAt: __, ...rest }) =>
          enabled ? rest : { ...rest, disabled: true, disabledAt },
        );
        // Follows the change above, so the zone is already marked as disabled while its pages are
        // being deleted. Pages that could not be deleted come back in errors.
        const removed = enabled ? { pagesDeleted: 0, errors: [] } : await removePages(zone);
        // Read again, because the zone from the start has neither the new marks nor the shortened
        // list of pages.
        return { zone: store.get(account(), zone.id), ...removed };
      }),

    dropZonesDelete: ({ id }) =>
      answerCoded('Failed to delete drop zone', async () => {
        const zone = zoneOf(id);
        // Before the entry goes, as its hostedKeys say what to delete. If this throws, the zone
        // stays and can be deleted again.
        const removed = await removePages(zone);
        store.remove([zone.id]);
        return removed;
      }),

    dropZonesPurgeExpired: ({ graceDays }) =>
      answerCoded('Failed to remove expired drop zones', () => {
        // 0 is a valid answer and removes whatever has expired by now; a missing, negative or NaN
        // value becomes 30. With 30, a zone that expired 29 days ago stays and one of 31 days
        // goes.
        const days = typeof graceDays === 'number' && graceDays >= 0 ? graceDays : 30;
        const old = store
          .list(account())
          .filter(({ expiresAt }) => Date.parse(expiresAt) < Date.now() - days * day);
        store.remove(old.map(({ id }) => id));
        return { purged: old.length };
      }),

    dropZonesListUploads: ({ id, maxKeys }) =>
      answerCoded('Failed to list uploads', () => listUploads(holdClient(services), zoneOf(id), maxKeys)),

    dropZonesGetUploadHTML: ({ id }) =>
      answerCoded('Failed to build upload page', async () => {
        const zone = zoneOf(id);
        const { html, form, endsAt } = await signPage(zone, bucketOf(zone.bucketName));
        return { html, presigned: form, endsAt, zone };
      }),

    dropZonesSaveHTMLToDisk: ({ id }) =>
      answerCoded('Failed to save upload page', async () => {
        const zone = zoneOf(id);
        const bucket = bucketOf(zone.bucketName);
        // signPage() checks this as well, but only after the dialog: nobody should choose a place
        // for a page that cannot be made.
        refuseUnusable(zone);
        // The name becomes a plain file name: “Summer photos” is offered as
        // “Summer_photos-upload.html”.
        const chosen = await shell.dialogs.showSaveDialog({
          parent: getMainWindow(),
          title: 'Save Upload Page',
          defaultPath: join(homedir(), `${zone.name.replace(/[^A-Za-z0-9._-]/g, '_')}-upload.html`),
          filters: [{ name: 'HTML', extensions: ['html'] }],
        });
        if (chosen.canceled) throw codedError('Cancelled', 'Cancelled');
        // Signed after the dialog, however long that stood open, so the zone's expiry is judged at
        // the moment of saving.
        const { html, endsAt } = await signPage(zone, bucket);
        replaceFile(chosen.path, html);
        return { filePath: chosen.path, endsAt };
      }),

    dropZonesHostPage: ({ id, hostKey }) =>
      answerCoded('Failed to host page', async () => {
        const zone = zoneOf(id);
        const bucket = bucketOf(zone.bucketName);
        const { client, bucketName } = bucket;
        const key = pageKeyOf(zone, hostKey);
        const { html, form, endsAt, hasTemporaryKeys } = await signPage(zone, bucket);
        // Each part is encoded by itself so that the slashes remain: “a b/c” becomes “a%20b/c”.
        // Nothing is put between the two halves, so form.url has to end with a slash.
        const url = form.url + key.split('/').map(encodeURIComponent).join('/');
        const note = () =>
          store.change(zone.id, (now) => withPages(now, now.hostedKeys ?? [], { key, url, endsAt }));

        await putPage(client(), { bucketName, key, html }, !!clients.getEndpointConfig());
        // Noted as soon as the page is up and before the wait, so that it is listed even if the
        // wait never ends well. removePages() below takes it off the list again.
        note();
        // The catch needs zone as it was read at the start: a key in that list belonged to a page
        // hosted earlier, which stays although this wait failed.
        try {
          await untilOpen(client, { bucketName, key }, longestWait);
        } catch (error) {
          // Somebody may have the link of an earlier one.
          if (!zone.hostedKeys?.includes(key)) await removePages(zone, [key]);
          throw error;
        }
        return { hostKey: key, publicUrl: url, endsAt, temporaryCredentials: hasTemporaryKeys };
      }),

    dropZonesUnhostPage: ({ id, hostKey }) =>
      answerCoded('Failed to unhost page', async () => {
        const zone = zoneOf(id);
        const keys = zone.hostedKeys ?? [];
        // Without a key all pages go. A zone without pages answers with zero deleted, even when a
        // key was given.
        if (hostKey === undefined || !keys.length) return await removePages(zone);
        // Only listed keys may pass, or the request could delete any other object in the bucket.
        if (!keys.includes(hostKey)) throw codedError('NotFound', 'Host key not found on this drop zone');
        return await removePages(zone, [hostKey]);
      }),

    dropZonesCheckCors: ({ bucketName }) =>
      answerCoded('Failed to check CORS', async () => {
        const bucket = bucketOf(bucketName);
        return { configured: await allowsUploads(bucket.client, bucket.bucketName) };
      }),

    dropZonesApplyCors: ({ bucketName, allowedOrigins }) =>
      answerCoded('Failed to apply CORS', async () => {
        const bucket = bucketOf(bucketName);
        const areOrigins =
          Array.isArray(allowedOrigins) && allowedOrigins.length > 0 && allowedOrigins.every(isFilled);
        // Leaving the origins out is allowed and is passed on as undefined; an empty list or a
        // blank entry is refused.
        requireInput(allowedOrigins === undefined || areOrigins, 'allowedOrigins must be a list of texts.');
        await allowUploads(bucket.client, bucket.bucketName, allowedOrigins);
        return {};
      }),

    dropZonesRemoveCors: ({ bucketName }) =>
      answerCoded('Failed to remove CORS', () => {
        const bucket = bucketOf(bucketName);
        return forbidUploads(bucket.client, bucket.bucketName);
      }),

    dropZonesCheckPublicAccess: ({ bucketName }) =>
      answerCoded('Failed to check public access', () => checkPublicAccess(bucketOf(bucketName))),

    dropZonesEnsurePublicAccess: ({ bucketName }) =>
      answerCoded('Failed to configure public access', async () => {
        const bucket = bucketOf(bucketName);
        // ensurePublicAccess() needs these to refuse when uploads of one of them would land among
        // the public pages.
        const zones = store.list(account()).filter((zone) => zone.bucketName === bucket.bucketName);
        return { applied: await ensurePublicAccess(bucket, zones) };
      }),

    dropZonesRevokePublicAccess: ({ bucketName }) =>
      answerCoded('Failed to revoke public access', () => revokePublicAccess(bucketOf(bucketName))),
  });
  registerHandlers(requests, dropZoneRequests)(handlers);
}

/**
 * The very millisecond of expiry already counts as expired.
 */
const hasExpired = ({ expiresAt }: DropZone) => Date.parse(expiresAt) <= Date.now();

/**
 * A zone that is both disabled and expired is reported as disabled.
 */
function refuseUnusable(zone: DropZone): void {
  if (zone.disabled) throw codedError('Disabled', 'Drop zone is disabled');
  if (hasExpired(zone)) throw codedError('Expired', 'Drop zone has expired');
}
