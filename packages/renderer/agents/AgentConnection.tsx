/*
 * Shows the user what to paste into an assistant so that it can start this program. The program
 * and its arguments come from the status reading, the chosen assistant from local state, and the
 * text is worked out from both on each render. The same text is displayed and given to the copy
 * button.
 */
import type { AgentStatus } from '@corvane/bridge/agents/requests.ts';
import { useState } from 'react';
import { SettingReading } from '../bucket-settings/index.ts';
import { CopyButton, ModeSwitch } from '../ui/index.ts';
import { WorkbenchPanel } from '../workbench/index.ts';
import { useAgentStatus } from './useAgentAccess.ts';

/**
 * The keys of this table are the type of the choice, so a new assistant also needs an entry in the
 * places below.
 */
const assistants = { code: 'Claude Code', desktop: 'Claude Desktop', cursor: 'Cursor' };

const places = {
  code: 'Run this once in a terminal:',
  desktop:
    'Put this into claude_desktop_config.json (Settings → Developer → Edit Config), and start Claude Desktop anew:',
  cursor: 'Put this into ~/.cursor/mcp.json:',
};

/** How an assistant is told of this program. What it is told holds no secret. */
export function AgentConnection() {
  const reading = useAgentStatus();
  const [assistant, choose] = useState<keyof typeof assistants>('code');
  return (
    <WorkbenchPanel
      panel="ai-agent-connect"
      title="Connect an assistant"
      description="Once for each assistant. It works from then on, also when it was started before Corvane."
    >
      <SettingReading reading={reading} what="connection" loadingText="Loading the command">
        {({ command }) => {
          const text = configurationFor(assistant, command);
          return (
            <>
              <ModeSwitch label="Assistant" modes={assistants} mode={assistant} onChange={choose} />
              <div>
                <p className="mb-2 text-muted">{places[assistant]}</p>
                <div className="flex items-start gap-2 rounded-md border border-line bg-canvas p-3">
                  <pre className="min-w-0 flex-1 select-text whitespace-pre-wrap break-all font-mono text-code">
                    {text}
                  </pre>
                  <CopyButton label="Copy" text={text} message="" />
                </div>
              </div>
            </>
          );
        }}
      </SettingReading>
    </WorkbenchPanel>
  );
}

/**
 * Only the terminal command needs shell quoting, so it alone passes its words through quote. The
 * other assistants get the same JSON.
 */
function configurationFor(
  assistant: keyof typeof assistants,
  { program, args }: AgentStatus['command'],
): string {
  // The two dashes end the options of claude itself; what follows is the command to run. A program
  // at /opt/my apps/node comes out in double quotes because of its space, while /opt/launcher.ts
  // stays bare.
  if (assistant === 'code') return ['claude mcp add corvane --', ...[program, ...args].map(quote)].join(' ');
  // JSON does its own escaping, and the arguments stay a list, so quoting them here would put
  // stray quotes into the paths.
  return JSON.stringify({ mcpServers: { corvane: { command: program, args } } }, null, 2);
}

/** For any shell; paths on Windows hold no quotes. */
const quote = (word: string) =>
  /^[\w./:\\-]+$/.test(word) ? word : `"${word.replaceAll(/["$`]/g, '\\$&')}"`;
