import { ask, event, request } from '../declare.ts';
import type { Answer, Done } from '../failure.ts';

/** What agents may do with a saved account. It is stored: fields keep their names. */
export interface AgentAccount {
  accountId: string;
  /** Each change is still asked about. */
  mayChange: boolean;
  /** Buckets, or folders in them as in "films/drafts/". Without any, all buckets of the account. */
  places: string[];
}

export interface AgentSettings {
  enabled: boolean;
  accounts: AgentAccount[];
}

export interface AgentStatus extends AgentSettings {
  /** Why agents do not reach the program although that is turned on. */
  problem?: string | undefined;
  /** How an assistant starts the program's part of the conversation. */
  command: { program: string; args: string[] };
}

/** A change that an agent wants to make, as the user decides on it. */
export interface AgentApproval {
  id: string;
  /** What the agent calls itself. */
  agent: string;
  accountLabel: string;
  bucketName: string;
  key: string;
  action: 'write' | 'delete';
  /** The text that is there now; nothing where there is none. */
  before?: string | undefined;
  /** What is to be there afterwards. */
  after?: string | undefined;
  /** Of what is deleted, in bytes. */
  size?: number | undefined;
  /** Whether an earlier version stays, from which the change can be taken back. */
  keepsVersions: boolean;
  /** In milliseconds since 1970. No answer by then means no. */
  expiresAt: number;
}

export interface SettledApproval {
  id: string;
  outcome: 'approved' | 'denied' | 'cancelled' | 'timeout' | 'unavailable';
}

/** Something that an agent did, or was refused. */
export interface AgentActivity {
  id: string;
  /** ISO text. */
  at: string;
  agent: string;
  accountLabel: string;
  /** In words, as in "Read a text". */
  action: string;
  /** Where: a bucket, or a bucket with a key. */
  place: string;
  outcome: 'success' | 'failed' | 'blocked';
  detail?: string | undefined;
}

/** The gateway through which AI agents reach saved profiles, and the user's say in it. */
export const agentRequests = {
  mcpGetStatus: ask<Answer<AgentStatus>>('mcp:getStatus', 'reads'),
  mcpConfigure: request<AgentSettings, Answer<AgentStatus>>('mcp:configure', 'reads'),
  /** Makes a new token. Assistants that run find it by themselves; whoever has copied the old one is shut out. */
  mcpRotateToken: ask<Done>('mcp:rotateToken', 'reads'),
  mcpListPendingApprovals: ask<{ success: true; approvals: AgentApproval[] }>(
    'mcp:listPendingApprovals',
    'reads',
  ),
  mcpRespondApproval: request<{ id: string; approved: boolean }, Done>('mcp:respondApproval', 'checked'),
  /** The newest first. */
  mcpGetActivity: ask<{ success: true; activity: AgentActivity[] }>('mcp:getActivity', 'reads'),
  mcpClearActivity: ask<{ success: true }>('mcp:clearActivity', 'reads'),
};

export const agentEvents = {
  onMcpApprovalRequested: event<AgentApproval>('mcp:approvalRequested'),
  onMcpApprovalSettled: event<SettledApproval>('mcp:approvalSettled'),
  onMcpActivity: event<AgentActivity>('mcp:activity'),
};
