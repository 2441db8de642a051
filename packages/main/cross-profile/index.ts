export { CrossProfileTransferService } from './jobs/crossProfileTransferService.ts';
export { registerCrossProfileTransferIPCHandlers } from './registerCrossProfileTransfers.ts';
