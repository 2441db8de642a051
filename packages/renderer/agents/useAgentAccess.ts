/*
 * Reads and saves the assistants' settings through two hooks that share one cache key, so that a
 * save touches the very reading the panels show.
 */
import type { AgentSettings } from '@corvane/bridge/agents/requests.ts';
import { useSettingChange } from '../bucket-settings/index.ts';
import { useChange, useRead } from '../requests/index.ts';

const statusKey = ['agentAccess'];

/** What assistants may do, and how they get in. */
export function useAgentStatus() {
  return useRead({
    key: statusKey,
    request: () => api.mcpGetStatus(),
    reason: 'The settings could not be read',
    isGlobal: true,
    staleTime: 0,
  });
}

export function useConfigureAgents() {
  // Only the two settings are passed on, even if the given object carries more fields, such as
  // those of a status.
  const configure = useChange({
    request: ({ enabled, accounts }: AgentSettings) => api.mcpConfigure({ enabled, accounts }),
    reason: 'The settings could not be saved',
    touches: () => [statusKey],
  });
  return useSettingChange(
    async (settings: AgentSettings) => {
      await configure(settings);
      return undefined;
    },
    { title: 'Nothing has changed for assistants' },
  );
}
