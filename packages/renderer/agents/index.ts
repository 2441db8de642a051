export { AgentAccess } from './AgentAccess.tsx';
export { AgentApprovals, AgentToken } from './AgentActivityPanels.tsx';
export { AgentApprovalHost } from './AgentApprovalHost.tsx';
export { AgentConnection } from './AgentConnection.tsx';
