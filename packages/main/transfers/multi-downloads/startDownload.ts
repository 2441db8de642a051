/*
 * Turns a reviewed plan into a running job and answers with where it is being saved. Control goes
 * from the checks of the plan to the question about archived objects, then to the dialog for the
 * destination, and last to `startJob`, which claims that destination before the job is created.
 * Requests for the same plan share its `starting` promise. Errors thrown while the job is made
 * become refusals, and the plan is dropped only after a success, so the user can try again.
 */
import { saveDialogClosed } from '@corvane/bridge/transfers/downloads.ts';
import {
  type DownloadEntry,
  downloadPlanExpired,
  type ExecuteDownloadReply,
  type ExecuteDownloadRequest,
  type MultiDownloadJob,
} from '@corvane/bridge/transfers/multiDownload.ts';
import type { ShellWindow } from '@corvane/shell';
import { requireOwner } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { refuse } from '../../requests/answer.ts';
import { firstNames } from '../../text/firstNames.ts';
import { inThousands } from '../../text/inThousands.ts';
import { askNewFolder, askZipFile } from './destinations.ts';
import type { PlannedDownload } from './downloadPlans.ts';
import type { MultiDownloadServices } from './services.ts';
import { startJob } from './startJob.ts';

/** Makes a job of a plan that the user has looked over, after asking where to save it. */
export async function startDownload(
  { planId, confirm, output }: ExecuteDownloadRequest,
  services: MultiDownloadServices,
): Promise<ExecuteDownloadReply> {
  const { plans } = services;
  const plan = plans.find(planId);
  if (!plan) return refuse(downloadPlanExpired);
  // Compared with `true` itself, as the types do not bind at run time what the window sends. An
  // expired plan is reported first.
  if (confirm !== true)
    return refuse('Review and confirm the exact download plan first', 'CONFIRMATION_REQUIRED');
  // Whoever presses twice gets one download.
  plan.starting ??= makeJob(plan, output === 'folder' ? 'folder' : 'zip', services).catch((error) =>
    refuse(messageOf(error) || 'Multi-object download failed'),
  );
  const reply = await plan.starting;
  // A refused start, such as a closed dialog, must not stay here, or the next try would get the
  // same reply without a dialog.
  plan.starting = undefined;
  if (reply.success) plans.drop(plan);
  return reply;
}

async function makeJob(
  plan: PlannedDownload,
  output: MultiDownloadJob['output'],
  services: MultiDownloadServices,
): Promise<ExecuteDownloadReply> {
  const { shell, identity, clients, jobs, getMainWindow } = services;
  const { bucketName, owner } = plan;
  const parent = getMainWindow();
  if (!parent) return refuse('Application window is unavailable');
  const entries = await leaveOutArchived(plan, parent, services);
  const ask = output === 'folder' ? askNewFolder : askZipFile;
  const destination = entries && (await ask({ dialogs: shell.dialogs, parent, bucketName, jobs }));
  if (!destination) return refuse(saveDialogClosed);
  // Runs inside `startJob` once the destination is taken, so an error thrown here gives it back.
  const create = async () => {
    // Somebody else may have signed in while the user was choosing.
    requireOwner(owner, identity.currentOwner());
    return jobs.createJob({ bucketName, region: clients.regionOf(bucketName), entries, output, destination });
  };
  const job = await startJob(destination, create, services);
  const { id: jobId, objectCount, totalBytes } = job;
  return { success: true, jobId, filePath: destination, output, objectCount, totalBytes, started: true };
}

/** What can be downloaded now; nothing when the user would rather restore the rest first. */
async function leaveOutArchived(
  { entries, archived }: PlannedDownload,
  parent: ShellWindow,
  { shell }: MultiDownloadServices,
): Promise<DownloadEntry[] | undefined> {
  if (archived.size === 0) return entries;
  const [some, all] = [archived.size, entries.length].map(inThousands);
  const { response } = await shell.dialogs.showMessageBox({
    parent,
    type: 'question',
    title: 'Archived Objects',
    message: `${some} of ${all} objects can't be downloaded without being restored from the archive first.`,
    detail: firstNames(archived),
    buttons: ['Download the Others', 'Cancel'],
  });
  // With 4 entries of which 1 is archived, the first button gives 3. Any other answer gives
  // `undefined`, which `makeJob` treats like a closed save dialog.
  return response === 0 ? entries.filter(({ key }) => !archived.has(key)) : undefined;
}
