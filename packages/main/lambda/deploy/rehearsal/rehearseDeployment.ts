import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import type { DeployResult } from '@corvane/bridge/lambda/deployResult.ts';
import { runDeployWorkflow } from '../runDeployWorkflow.ts';
import { localAccount } from './localAccount.ts';
import { localClients } from './localClients.ts';

/** Runs a whole deploy on this computer alone and lets it fail at its end, so that users see what is made and taken back. */
export async function rehearseDeployment(
  params: DeployParams,
  simulateRollbackFailure: boolean,
): Promise<DeployResult & { mode: 'local-rehearsal' }> {
  const clients = await localClients(params.region, localAccount(params, simulateRollbackFailure));
  const codeZipBase64 = Buffer.from('PK-local-rehearsal').toString('base64');
  const result = await runDeployWorkflow({ ...params, codeZipBase64, enablePowertools: false }, clients, {
    async afterTrigger() {
      throw new Error('Local rehearsal: late-stage failure after trigger configuration');
    },
  });
  return {
    ...result,
    mode: 'local-rehearsal',
    warnings: [
      ...(result.warnings ?? []),
      'Local rehearsal only. No AWS calls, credential checks, packaging or handler execution occurred. It does not verify AWS permissions or propagation.',
    ],
  };
}
