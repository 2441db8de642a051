import type { CrossProfileTransferRequest } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { mergeOptions } from './transferOptions.ts';

/** What a job takes over from the window's request. */
export type RequiredTransfer = CrossProfileTransferRequest & { options: ReturnType<typeof mergeOptions> };
