import { orEmpty, packed, request } from '../declare.ts';

/** Reports of the interface's own errors, and the text that a user can send to support. */
export const diagnosticsRequests = {
  diagnosticsReportRendererError: request('diagnostics:reportRendererError', 'reads'),
  diagnosticsBundle: packed('diagnostics:bundle', 'reads', orEmpty),
  diagnosticsExportBundle: packed('diagnostics:exportBundle', 'reads', orEmpty),
};
