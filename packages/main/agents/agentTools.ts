/** What an agent asks of the program. */
export interface AgentCall {
  /** What the agent calls itself. */
  agent: string;
  /**
   * The door makes this with String(), so a call that names no tool arrives as the text
   * "undefined", and any other name can arrive too.
   */
  tool: string;
  /**
   * The door wraps this with Object(), so a missing or null input arrives as {}. Each value stays
   * unknown until its reader has checked the type.
   */
  input: Record<string, unknown>;
}

/** The program's answer: a text for the agent, or why there is none. */
export interface AgentAnswer {
  /**
   * It may hold line breaks: the door sends the answer through JSON.stringify, which escapes them,
   * and ends it with one real line break.
   */
  text: string;
  /**
   * Left out on success rather than set to false, which the type does not allow.
   */
  isError?: true;
}

const text = (description: string) => ({ type: 'string', description });
const account = text('The id of an account, as list_accounts tells it');
const bucket = text('The name of the bucket');
const key = text('The whole key of the object, as in "2026/notes.txt"');

/**
 * Without a fourth argument, every property is required: list_buckets gets ["account"], and
 * list_accounts gets an empty list. list_objects passes ["account", "bucket"] itself, so prefix
 * and page may be left out; a new optional property needs such a list as well.
 */
const tool = (
  name: string,
  description: string,
  properties: Record<string, object> = {},
  required = Object.keys(properties),
) => ({ name, description, inputSchema: { type: 'object' as const, properties, required } });

/** All that agents can do. None of it hands out keys, links or rights. */
export const agentTools = [
  tool(
    'list_accounts',
    'Lists the storage accounts that the user has opened to agents, and what they may do there.',
  ),
  tool('list_buckets', 'Lists the buckets of an account that are open to agents.', { account }),
  tool(
    'list_objects',
    'Lists one page of a folder: its folders first, then its objects.',
    {
      account,
      bucket,
      prefix: text('The folder, ending with "/". Empty for the bucket\'s root.'),
      page: text('Where the page before has said that the next one begins'),
    },
    ['account', 'bucket'],
  ),
  tool('search_objects', 'Finds objects of a bucket by a part of their key.', {
    account,
    bucket,
    text: text('A part of the key, at least 2 characters'),
  }),
  tool(
    'summarize_bucket',
    'Tells how many objects of which storage classes a bucket has, if the user has indexed it.',
    {
      account,
      bucket,
    },
  ),
  tool('read_text', 'Reads the beginning of a text object, up to 64 KiB.', { account, bucket, key }),
  tool(
    'write_text',
    'Writes a text object, or replaces one. The user sees the change first and may say no; that can take two minutes.',
    { account, bucket, key, content: text('The whole new text') },
  ),
  tool(
    'delete_object',
    'Deletes an object. The user is asked first and may say no; that can take two minutes.',
    {
      account,
      bucket,
      key,
    },
  ),
];
