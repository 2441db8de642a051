import { Server } from '@modelcontextprotocol/sdk/server/index.js';
import { StdioServerTransport } from '@modelcontextprotocol/sdk/server/stdio.js';
import { CallToolRequestSchema, ListToolsRequestSchema } from '@modelcontextprotocol/sdk/types.js';
import { agentTools } from '../agentTools.ts';
import { callProgram } from './callProgram.ts';

/*
 * Assistants start this with themselves, often before Corvane, and keep it. So it lists the tools by itself, and looks for the
 * program anew at each call.
 */
const [userDataFolder = ''] = process.argv.slice(2);

const server = new Server({ name: 'corvane', version: '1.0.0' }, { capabilities: { tools: {} } });
server.setRequestHandler(ListToolsRequestSchema, () => ({ tools: agentTools }));
server.setRequestHandler(CallToolRequestSchema, async ({ params }, { signal }) => {
  const agent = server.getClientVersion()?.name ?? '';
  const call = { agent, tool: params.name, input: params.arguments ?? {} };
  const { text, isError } = await callProgram(userDataFolder, call, signal);
  return { content: [{ type: 'text', text }], ...(isError && { isError }) };
});
await server.connect(new StdioServerTransport());
// Its assistant is gone.
process.stdin.on('close', () => process.exit());
