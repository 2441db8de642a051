/*
 * Connects the window's vault requests to `Vaults` and adds file dialogs, input checks, the
 * read-only check and the audit log. Making a vault and adding a file go through `change`, which
 * checks the profile first and logs the outcome; opening, closing and downloading do not. The
 * window gets a random id in place of the path that was picked: choosing stores the path in
 * `chosen` and adding looks it up there, so a choice has to come before an add.
 */
import { randomUUID } from 'node:crypto';
import { stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { vaultRequests } from '@corvane/bridge/vault/requests.ts';
import type { RequestRegistry, Shell, ShellWindow } from '@corvane/shell';
import type { BackgroundWork } from '../connections/index.ts';
import { answerCoded, failureOf, refuse } from '../requests/answer.ts';
import { registerHandlers } from '../requests/bridge.ts';
import { bucketNameFault, isText, requireInput } from '../requests/inputs.ts';
import { logged } from '../requests/loggedHandlers.ts';
import { tellProgress } from '../requests/tellProgress.ts';
import { findDownloadsFolder, proposedFileName } from '../transfers/index.ts';
import { activeProfile, type Workbench } from '../workbench/index.ts';
import { type VaultServices, Vaults } from './vaults.ts';

interface Options extends VaultServices {
  workbench: Workbench;
  work: Pick<BackgroundWork, 'register'>;
  dialogs: Pick<Shell['dialogs'], 'showOpenDialog' | 'showSaveDialog'>;
  getMainWindow: () => ShellWindow | null;
}

const shortestPassword = 8;

/** Answers the window's requests for files that only a password opens. */
export function registerVault(requests: RequestRegistry, options: Options): void {
  const { workbench, work, dialogs, getMainWindow } = options;
  const vaults = new Vaults(options);
  work.register(vaults);
  /** What the user has chosen to add, by the ids that the window has. */
  const chosen = new Map<string, string>();

  /** Makes a change unless the profile is read-only, and writes that into the audit log, without any name of a file. */
  const change = async <Result extends object>(
    operation: string,
    resource: string,
    make: () => Promise<Result>,
  ) => {
    // Read once before the work, so the audit entry names the profile that began it even if
    // another becomes active meanwhile.
    const profile = activeProfile(workbench);
    const check = workbench.profiles.check(profile, operation, resource);
    // Returns before `make` runs and before the append below.
    if (!check.allowed) return refuse(check.error, check.code);
    // A throw from `make` becomes a failed answer here, so failures reach the audit log as well.
    const answer = await answerCoded('The vault gave no reason.', make);
    const outcome = answer.success
      ? ({ status: 'success' } as const)
      : ({ status: 'failed', detail: answer.error } as const);
    workbench.audit.append({ profile, operation, resource, ...outcome });
    return answer;
  };

  registerHandlers(
    requests,
    vaultRequests,
  )(
    logged<typeof vaultRequests>({
      // The bucket name is still unchecked when it becomes the audit resource, hence `String`. The
      // checks run inside the callback, so bad input is logged as a failure too.
      zavuVaultInitialize: ({ bucketName, prefix, password }) =>
        change('Make an encrypted vault', String(bucketName), async () => {
          requirePlace(bucketName, prefix);
          requireInput(
            isText(password) && password.length >= shortestPassword,
            `The password needs ${shortestPassword} characters or more.`,
          );
          return await vaults.initialize({ bucketName, prefix }, password);
        }),

      zavuVaultOpen: ({ bucketName, prefix, password }) =>
        answerCoded('The vault could not be opened.', async () => {
          requirePlace(bucketName, prefix);
          // A password that is no text becomes an empty one. The minimum length is not checked
          // here, as it is a rule for new vaults.
          return await vaults.open({ bucketName, prefix }, isText(password) ? password : '');
        }),

      zavuVaultClose({ vaultId }) {
        vaults.close(vaultId);
        return { success: true };
      },

      async zavuVaultChooseFile() {
        try {
          const picked = await dialogs.showOpenDialog({
            parent: getMainWindow(),
            title: 'Add a file to the vault',
            select: 'file',
          });
          const [path] = picked.canceled ? [] : picked.paths;
          if (path === undefined) return { success: false, canceled: true };
          // Runs before `chosen` is cleared, so a file that cannot be read leaves the earlier
          // choice valid.
          const { size } = await stat(path);
          const fileId = randomUUID();
          // Keeps one choice at a time: a new one makes the earlier id unknown. Adding does not
          // remove the id, so the same choice can be added again, for example after a failure.
          chosen.clear();
          chosen.set(fileId, path);
          return { success: true, fileId, name: basename(path), size };
        } catch (error) {
          return failureOf(error, 'The file could not be read');
        }
      },

      zavuVaultAddFile: ({ vaultId, fileId, runId }, event) =>
        change('Add to an encrypted vault', 'encrypted vault', async () => {
          const path = chosen.get(fileId);
          // Fails for an id that a later choice has replaced, or one from before a restart, since
          // the map lives in memory.
          requireInput(path !== undefined, 'Choose the file again.');
          const file = await vaults.addFile(vaultId, path, tellProgress(event, runId));
          return { file };
        }),

      async zavuVaultDownloadFile({ vaultId, key, runId }, event) {
        try {
          const picked = await dialogs.showSaveDialog({
            parent: getMainWindow(),
            title: 'Save the file',
            defaultPath: join(await findDownloadsFolder(), proposedFileName(vaults.nameOf(vaultId, key))),
          });
          // Cancelling is no error: the answer carries `canceled` without a message, and nothing
          // has been downloaded yet.
          if (picked.canceled) return { success: false, canceled: true };
          await vaults.download(vaultId, key, picked.path, tellProgress(event, runId));
          return { success: true, filePath: picked.path };
        } catch (error) {
          return failureOf(error, 'The file could not be saved');
        }
      },
    }),
  );
}

function requirePlace(bucketName: unknown, prefix: unknown): void {
  const fault = bucketNameFault(bucketName);
  requireInput(fault === undefined, fault ?? '');
  // An empty prefix stands for the top of the bucket. Others must end in a slash because names are
  // appended directly: 'private/' gives 'private/abc.age', but 'private' would give
  // 'privateabc.age'.
  requireInput(isText(prefix) && (prefix === '' || prefix.endsWith('/')), 'A vault needs a folder.');
}
