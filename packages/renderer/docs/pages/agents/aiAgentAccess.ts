/*
 * Help text on letting AI assistants look into buckets and propose changes through this computer.
 * It leads from switching access on and connecting an assistant, through what is open to it and
 * how changes are approved, to limits, records and troubleshooting. Access is described in layers:
 * the general switch, the setting of each profile, the buckets named for it, and finally a
 * question before each change.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * The defaults run in opposite directions, which is easy to get wrong when editing. A profile is
 * closed until it is opened, but a profile with no bucket named has all of its buckets open: “Look
 * only” with an empty list lets assistants read everything that the profile can. Silence counts as
 * a refusal, so a question left open for two minutes ends in no change. The two minutes, 64 KB and
 * 60 calls a minute are typed by hand and have to follow the real limits.
 */
export const aiAgentAccess: DocsPageText = {
  id: 'ai-agent-access',
  title: 'AI Agent Access (MCP): A Safe S3 Gateway for Claude Code, Claude Desktop and Cursor',
  sections: [
    {
      heading: 'What Assistants Can Do',
      content:
        'Look into the buckets that you choose, and prepare changes that you then allow or deny. They never get a key.',
      tips: [
        'Ask one to find the newest report, or to sum up a folder of notes.',
        'All of it goes through this computer. Corvane has to run.',
        'What an assistant reads goes to its makers. Open no bucket to it whose contents must stay with you.',
      ],
    },
    {
      heading: 'Turning It On',
      content: 'It is off until you do this. Assistants see saved profiles only.',
      steps: [
        'Open Operate and go to “AI agent access”.',
        'Switch on “Let assistants in”.',
        'Choose “Look only” or “Changes with approval” beside a profile.',
        'Name the buckets and folders that are open to them. If you name none, all are.',
        'Connect your assistant as shown below.',
      ],
    },
    {
      heading: 'Connect Claude Code, Claude Desktop or Cursor',
      content: '“Connect an assistant” has the text for each. You do it once.',
      tips: [
        'Claude Code: run the command in a terminal.',
        'Claude Desktop: add the text to its settings, and start it anew.',
        'Cursor: put the text into its file mcp.json.',
      ],
    },
    {
      heading: 'What Is Open to Them',
      content: 'Each profile is closed until you open it. “Look only” is enough for most questions.',
      tips: [
        'A folder ends with a slash, as in photos/2026/.',
        'A read-only account stays read-only for them, too.',
      ],
    },
    {
      heading: 'Approving Agent Writes',
      content:
        'Each change opens a question over whatever you do. It shows the file and, for texts, what would be different.',
      tips: [
        'No answer within two minutes counts as no.',
        'Read the name of the bucket before you allow a deletion.',
        '“Deny” tells the assistant that you said no.',
      ],
    },
    {
      heading: 'Tools and Limits',
      content:
        'They can list buckets, find files, read texts of up to 64 KB, and ask for a text to be written or a file to be deleted.',
      tips: ['An assistant has 60 calls a minute.', 'Reading is billed as if you did it yourself.'],
    },
    {
      heading: 'What They Have Done',
      content:
        '“Approvals and activity” has it since the last start. The audit log has all changes, also those of earlier days.',
    },
    {
      heading: 'Security Model',
      content:
        'The way in is open on this computer only, and needs a secret that only your own programs can read.',
      tips: [
        '“Make a new token” shuts out whoever has copied it.',
        'A text in a file can try to give orders to an assistant. That is why you are asked before each change.',
      ],
    },
    {
      heading: 'When It Does Not Work',
      content:
        'Is Corvane running, and are you signed in? Is the profile open to assistants, and the bucket among those that you have named? Start the assistant anew after you have changed its own settings.',
    },
  ],
  relatedPages: ['powerhouse-guardrails', 'cost-permission-preflight', 'local-inventory-index'],
};
