/*
 * Gathers what a user can do with a zone: pause or resume it, save, host or unhost its page,
 * delete it, and purge expired ones. The requests are wrapped in useChange, with the keys of the
 * reads they make stale, and run through the shared Actions, which block a second run under the
 * same name and turn the outcome into a notice. Hosting may stop halfway: if the bucket is not
 * public, the zone is kept in `waiting` until openAndHost or forgetWaiting is called.
 */
import type { ListedDropZone, PageBlocker } from '@corvane/bridge/delivery/dropZones.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { useChange } from '../../requests/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { askToConfirm, useToast } from '../../ui/index.ts';
import type { Actions } from './useActions.ts';

/**
 * Must equal the key in useDropZones, or the list would keep showing old zones after a change.
 */
const list = ['dropZones', 'list'];

/** A zone whose page nobody could open yet. */
interface WaitingPage {
  zone: ListedDropZone;
  blockers: readonly PageBlocker[];
}

/** What can be done with a zone. `onGone` hears which ones are no longer there. */
export function useZoneActions(actions: Actions, onGone: (ids: readonly string[]) => void) {
  const { push } = useToast();
  const [waiting, setWaiting] = useState<WaitingPage>();
  // Set when hosting begins and not cleared afterwards; the returned hostedId hides it when no
  // 'host' action runs.
  const [hostedId, setHostedId] = useState<string>();
  const checkAccess = useChange({
    request: (bucketName: string) => api.dropZonesCheckPublicAccess({ bucketName }),
    reason: 'Unable to check Block Public Access / bucket policy.',
  });
  const ensureAccess = useChange({
    request: (bucketName: string) => api.dropZonesEnsurePublicAccess({ bucketName }),
    reason: 'Failed to configure public access',
    // The key under which useDropZonePublicAccess keeps its answer for this bucket.
    touches: (bucketName) => [['dropZones', 'publicAccess', bucketName]],
  });
  const setEnabled = useChange({
    request: (input: { id: string; enabled: boolean }) => api.dropZonesSetEnabled(input),
    reason: 'Failed to update drop zone',
    // The signed page is touched along with the list, since whether one is given depends on the
    // zone being enabled.
    touches: ({ id }) => [list, ['dropZones', 'html', id]],
  });
  // Writes a file on the user's disk and changes nothing that is read here, so it touches no key.
  const savePage = useChange({ request: (id: string) => api.dropZonesSaveHTMLToDisk({ id }) });
  const hostPage = useChange({
    request: (id: string) => api.dropZonesHostPage({ id }),
    reason: 'Failed to host page',
    touches: () => [list],
  });
  const unhostPage = useChange({
    request: (input: { id: string; hostKey: string }) => api.dropZonesUnhostPage(input),
    reason: 'Failed to unhost page',
    touches: () => [list],
  });
  const deleteZone = useChange({
    request: (id: string) => api.dropZonesDelete({ id }),
    reason: 'Failed to delete drop zone',
    touches: () => [list],
  });
  const purge = useChange({
    request: (graceDays: number) => api.dropZonesPurgeExpired({ graceDays }),
    reason: 'Failed to remove expired drop zones',
    touches: () => [list],
  });

  // Puts the page into the bucket and announces it. It returns a second notice, about the session,
  // only for temporary credentials.
  const host = async ({ id, name, expiresAt }: ListedDropZone) => {
    const { publicUrl, temporaryCredentials, endsAt } = await hostPage(id);
    // A failed copy becomes false instead of an error; otherwise a page that is already hosted
    // would be reported as 'Host failed'.
    const isCopied = await api.writeClipboardText(publicUrl).then(
      () => true,
      () => false,
    );
    // Pushed directly because an action can return just one notice, and that place is kept for the
    // warning about credentials.
    push({
      variant: isCopied ? 'success' : 'info',
      title: `Hosted '${visibleName(name)}' — ${isCopied ? 'URL copied to clipboard' : 'see URL in the row below'}`,
      message: publicUrl,
    });
    if (!temporaryCredentials) return undefined;
    // The time is named only if the signature ends before the zone does.
    const end = endsAt < expiresAt ? ` That will be ${formatDateTime(endsAt)}.` : '';
    return {
      variant: 'info' as const,
      title: 'Heads-up: temporary credentials',
      message: `The hosted page was signed with your current SSO/STS session. When the session expires, uploads will fail with ExpiredToken — re-host the page after logging in again to refresh it.${end}`,
      duration: 10_000,
    };
  };

  return {
    waiting,
    /** The zone whose page is put into the bucket, while that runs. */
    hostedId: actions.isRunning('host') ? hostedId : undefined,
    forgetWaiting: () => setWaiting(undefined),

    // The name holds the id, so two zones can be switched side by side, but one zone not twice at
    // once. Resuming uses the same name as pausing.
    setEnabled: ({ id, name }: ListedDropZone, enabled: boolean) =>
      actions.run(`pause ${id}`, 'Toggle failed', async () => {
        const { pagesDeleted, errors } = await setEnabled({ id, enabled });
        const shown = `'${visibleName(name)}'`;
        if (enabled)
          return { title: 'Drop zone resumed', message: `${shown} will accept new uploads again.` };
        const title = 'Drop zone paused';
        // The pause itself has worked at this point, so this is a warning and not a failure. The
        // variant given here replaces the 'success' that run would set.
        if (errors.length)
          return {
            variant: 'warning',
            title,
            message: `${shown} paused, but S3 did not delete ${pluralizeCount(errors.length, 'hosted page')}, which can still take files: ${describe(errors)}. It stays listed, so that you can remove it later.`,
            duration: 10_000,
          };
        const rest = pagesDeleted
          ? `Removed ${pluralizeCount(pagesDeleted, 'hosted page')}.`
          : 'New HTML/host requests will be refused.';
        return { title, message: `${shown} paused. ${rest}` };
      }),

    savePage: ({ id, name, expiresAt }: ListedDropZone) =>
      actions.run('save', 'Save failed', async () => {
        try {
          const { filePath, endsAt } = await savePage(id);
          const end =
            endsAt < expiresAt
              ? `. It takes files only until ${formatDateTime(endsAt)}, when the session that signed it ends.`
              : '';
          return {
            title: 'Saved',
            message: `Upload page for '${visibleName(name)}' saved to ${filePath}${end}`,
          };
        } catch (error) {
          // Closing without saving is no failure: returning undefined ends the action without a
          // notice. Other errors go on to run, which shows them.
          if ((error as { code?: string }).code === 'Cancelled') return undefined;
          throw error;
        }
      }),

    /** Hosts the page, or first waits for the consent that everybody may open it. */
    async host(zone: ListedDropZone, isOpen: boolean) {
      // run swallows errors and returns nothing, so the results leave the callback through
      // `blockers` and `isOpen`. If the check fails, isOpen stays false and nothing is hosted.
      let blockers: readonly PageBlocker[] = [];
      setHostedId(zone.id);
      if (!isOpen)
        await actions.run('host', "Couldn't check bucket settings", async () => {
          ({ blockers } = await checkAccess(zone.bucketName));
          // No blockers means that the page can go up at once, without asking.
          if (!blockers.length) isOpen = true;
          else setWaiting({ zone, blockers });
          return undefined;
        });
      // A second run under the same name works because the first has been awaited and has released
      // it. `host` here is the function above, not this method.
      if (isOpen) await actions.run('host', 'Host failed', () => host(zone));
    },

    // The second half of host, once the user agrees to open the bucket. The zone comes from
    // `waiting`.
    async openAndHost({ zone }: WaitingPage) {
      let isOpen = false;
      await actions.run('host', "Couldn't configure public access", async () => {
        await ensureAccess(zone.bucketName);
        // Reached only if the request succeeded, so a failure leaves `waiting` in place and the
        // user can try again.
        isOpen = true;
        return undefined;
      });
      if (!isOpen) return;
      setWaiting(undefined);
      await actions.run('host', 'Host failed', () => host(zone));
    },

    async unhost({ id, name }: ListedDropZone, hostKey: string) {
      const isWanted = await askToConfirm({
        title: 'Remove hosted page?',
        message: `Remove the hosted upload page for '${visibleName(name)}' from S3?\n\nKey: ${hostKey}\n\nThe drop zone itself stays active — you can host a new page later. Anyone who already has a local copy of the HTML can keep uploading until the zone's natural expiry.`,
        confirmLabel: 'Remove hosted page',
      });
      if (!isWanted) return;
      // Named by the page's key, so several pages of a zone can be removed side by side.
      await actions.run(`unhost ${hostKey}`, 'Unhost failed', async () => {
        const { errors } = await unhostPage({ id, hostKey });
        if (!errors.length)
          return {
            title: 'Hosted page removed',
            message: 'S3 object deleted. The public URL now returns 404.',
          };
        return {
          variant: 'warning',
          title: 'The page is still there',
          message: `It stays listed, as S3 reported: ${describe(errors)}`,
        };
      });
    },

    // hostedKeys may be absent, which counts as no hosted pages.
    async delete({ id, name, hostedKeys = [] }: ListedDropZone) {
      const shown = `'${visibleName(name)}'`;
      const isWanted = await askToConfirm({
        title: 'Delete drop zone?',
        message: hostedKeys.length
          ? `Delete drop zone ${shown} and remove ${pluralizeCount(hostedKeys.length, 'hosted page')} from S3?`
          : `Delete drop zone ${shown}? Existing local copies of the upload page will stop working at the natural expiry.`,
        confirmLabel: 'Delete drop zone',
      });
      if (!isWanted) return;
      await actions.run('delete', 'Delete failed', async () => {
        const { pagesDeleted, errors } = await deleteZone(id);
        // Called even if some pages could not be deleted, because the zone itself is gone by then.
        onGone([id]);
        const pages = pagesDeleted
          ? ` ${pluralizeCount(pagesDeleted, 'hosted page')} also deleted from S3.`
          : '';
        const message = `${shown} removed.${pages}`;
        if (!errors.length) return { title: 'Deleted', message };
        // Only the keys are named here, without the reasons that S3 gave.
        const left = errors.map(({ key }) => key).join(', ');
        return {
          variant: 'warning',
          title: 'Deleted (with warnings)',
          message: `${message} Some hosted pages couldn't be removed: ${left}.`,
          duration: 10_000,
        };
      });
    },

    // Only graceDays is sent. `old` serves the wording of the question and tells onGone which
    // zones to drop.
    async purge(old: readonly ListedDropZone[], bucketName: string, graceDays: number) {
      // With 5 old zones, 2 of them in this bucket, the question says 2 here and 3 in other
      // buckets.
      const here = old.filter((zone) => zone.bucketName === bucketName).length;
      // Counts zones that still have pages, not the pages; the paragraph about them is left out at
      // 0.
      const hosted = old.filter(({ hostedKeys = [] }) => hostedKeys.length).length;
      const isWanted = await askToConfirm({
        title: 'Remove expired drop zones?',
        message: [
          `Remove ${pluralizeCount(old.length, 'drop zone')} that expired more than ${graceDays} days ago?`,
          here === old.length
            ? 'All of them are in this bucket.'
            : `${here} in this bucket and ${old.length - here} in other buckets of this account.`,
          'This only removes the saved zone settings from this app. Their upload links already stopped working when they expired.',
          ...(hosted
            ? [
                `${hosted} of them still list a hosted page in S3. Those page objects are not deleted. To remove a page from S3, delete that zone on its own instead.`,
              ]
            : []),
        ].join('\n\n'),
        confirmLabel: `Remove ${pluralizeCount(old.length, 'expired zone')}`,
      });
      if (!isWanted) return;
      await actions.run('purge', "Couldn't remove expired zones", async () => {
        // The notice shows the number that the request reports, which need not equal the number in
        // the question.
        const { purged } = await purge(graceDays);
        onGone(old.map(({ id }) => id));
        return {
          title: 'Expired drop zones removed',
          message: `${pluralizeCount(purged, 'expired drop zone')} removed.`,
        };
      });
    },
  };
}

export type ZoneActions = ReturnType<typeof useZoneActions>;

/**
 * Gives, for two failures, "a.html: reason; b.html: reason". Defined last, which works because it
 * is called only once the module has loaded.
 */
const describe = (errors: readonly { key: string; error: string }[]) =>
  errors.map(({ key, error }) => `${key}: ${error}`).join('; ');
