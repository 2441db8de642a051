/*
 * Connects the three requests about files with one `VectorTransfers`. For each request, `asked`
 * puts together the index, a way to ask S3 Vectors and a way to tell progress. Choosing a file and
 * exporting only read from the index, so `answerCoded` wraps them. An import changes the index, so
 * it goes through `recordedChange` with the user's confirmation.
 */
import type { S3Vectors } from '@aws-sdk/client-s3vectors';
import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import type { RequestEvent, RequestRegistry } from '@corvane/shell';
import type { AskService, BackgroundWork } from '../../../connections/index.ts';
import { answerCoded } from '../../../requests/answer.ts';
import { registerHandlers } from '../../../requests/bridge.ts';
import { logged } from '../../../requests/loggedHandlers.ts';
import { tellProgress } from '../../../requests/tellProgress.ts';
import type { Workbench } from '../../mutationGuard.ts';
import { recordedChange } from '../../recordedChange.ts';
import { type VectorTransferServices, VectorTransfers } from './vectorTransfers.ts';

interface Services extends VectorTransferServices {
  workbench: Workbench;
  work: Pick<BackgroundWork, 'register'>;
}

/** Answers the window's requests to bring vectors from files and into files. */
export function registerVectorTransfers(
  requests: RequestRegistry,
  services: Services,
  askService: AskService<S3Vectors>,
): void {
  // One instance serves all requests and is also the one registered as background work, so both
  // sides deal with the same transfers.
  const transfers = new VectorTransfers(services);
  services.work.register(transfers);

  // The address is built field by field, so that `path`, `confirm` and `runId` do not travel along
  // with it.
  const asked = (
    { region, bucketName, indexName, runId }: IndexAddress & { runId?: unknown },
    event: RequestEvent,
  ) => ({
    index: { region, bucketName, indexName },
    // Anew for each step: the keys may be renewed on the way.
    ask: <Reply>(work: (client: S3Vectors) => Promise<Reply>) => askService(region, work),
    onProgress: tellProgress(event, runId),
  });

  const handlers = logged<VectorTransfers['requests']>({
    zavuVectorsChooseImportFile: (input, event) =>
      answerCoded('The file could not be read', async () => ({
        file: await transfers.chooseFile(asked(input, event)),
      })),
    // The resource has the same form as for other changes to an index, bucket and index with a
    // slash between.
    zavuVectorsImport: (input, event) =>
      recordedChange(services.workbench, {
        operation: 'Import vectors',
        resource: `${input.bucketName}/${input.indexName}`,
        confirm: input.confirm,
        make: async () => ({ vectorCount: await transfers.import(input.path, asked(input, event)) }),
      }),
    zavuVectorsExport: (input, event) =>
      answerCoded('The vectors could not be exported', async () => ({
        file: await transfers.export(asked(input, event)),
      })),
  });
  // The requests come from the instance, which also gives `handlers` its type, so the two cannot
  // drift apart unnoticed.
  registerHandlers(requests, transfers.requests)(handlers);
}
