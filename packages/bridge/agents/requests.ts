import { ask, event, request } from '../declare.ts';

/** The gateway through which AI agents reach saved profiles, and the user's say in it. */
export const agentRequests = {
  mcpGetStatus: ask('mcp:getStatus', 'reads'),
  mcpConfigure: request('mcp:configure', 'reads'),
  mcpRotateToken: ask('mcp:rotateToken', 'reads'),
  mcpListPendingApprovals: ask('mcp:listPendingApprovals', 'reads'),
  mcpRespondApproval: request('mcp:respondApproval', 'checked'),
  mcpGetActivity: ask('mcp:getActivity', 'reads'),
  mcpClearActivity: ask('mcp:clearActivity', 'reads'),
};

export interface SettledApproval {
  id: string;
  outcome: 'approved' | 'denied' | 'cancelled' | 'timeout' | 'unavailable';
}

export const agentEvents = {
  onMcpApprovalRequested: event('mcp:approvalRequested'),
  onMcpApprovalSettled: event<SettledApproval>('mcp:approvalSettled'),
  onMcpActivity: event('mcp:activity'),
};
