import type { CrossProfilePreflightResult } from '@corvane/bridge/cross-profile/preflight.ts';
import type {
  CrossProfileLocation,
  CrossProfileTransferRequest,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import type { AccountClients, LastingWork } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { RequiredTransfer } from '../request/requiredTransfer.ts';
import { requireTransfer } from '../request/transferRules.ts';
import { checkPlaces } from './checkPlaces.ts';
import { checkProfiles } from './checkProfiles.ts';
import { Findings } from './findings.ts';
import { Stages } from './stages.ts';
import { waitForAnswers } from './waitForAnswers.ts';

/**
 * Finds out whether a transfer can begin, and how the objects get across. Changes nothing, and never fails. A run that begins or
 * goes on sends the keys that are left, and itself: then this first waits for the network and for renewed keys, and leaves out
 * the review, which was before. For a run that was stopped meanwhile, the result means nothing.
 */
export async function preflight(
  accounts: AccountClients,
  request: CrossProfileTransferRequest,
  run?: LastingWork,
): Promise<CrossProfilePreflightResult> {
  const result: CrossProfilePreflightResult = {
    success: false,
    checks: [],
    warnings: [],
    estimated: { exact: false },
    sourceRegion: request.source?.region,
    destinationRegion: request.destination?.region,
  };
  try {
    const transfer = requireTransfer(request);
    if (run) await waitForAnswers(accounts, transfer, run);
    await check(accounts, transfer, new Findings(result, new Stages(run?.signal)), Boolean(run));
    const failed = result.checks.filter(({ status }) => status === 'fail');
    result.success = failed.length === 0;
    if (!result.success) result.error = failed.map(({ detail }) => detail).join(' ');
  } catch (error) {
    result.error = messageOf(error);
  }
  return result;
}

async function check(
  accounts: AccountClients,
  transfer: RequiredTransfer,
  findings: Findings,
  isReviewed: boolean,
): Promise<void> {
  const { strategy, options, source, destination } = transfer;
  const { roleArn, manifestBucket, manifestKey } = options.managed ?? {};
  if (strategy === 'managed' && !(roleArn && manifestBucket && manifestKey)) {
    const detail = 'Role ARN and an S3 Batch Operations CSV manifest are required.';
    findings.add('managed-config', 'fail', detail);
  }
  const profiles = await checkProfiles(accounts, transfer, findings);
  if (!profiles) return;
  if (strategy === 'managed' && !(profiles.isOneStorage && profiles.source.awsAccountId))
    findings.add('managed-config', 'fail', 'S3 Batch Operations copies only within AWS.');

  using opened = new DisposableStack();
  const open = async (stage: string, { accountId, region }: CrossProfileLocation) => {
    const client = await findings.stages.run(stage, () =>
      accounts.createS3ClientForAccount(accountId, region),
    );
    return opened.adopt(client, () => client.destroy());
  };
  const clients = {
    source: await open('Source client setup', source),
    destination: await open('Destination client setup', destination),
  };
  await checkPlaces(clients, transfer, profiles, findings, isReviewed);
}
