/*
 * Lists what the program can do as plain data and fixes the shape of each entry. The functions in
 * capabilities.ts read it: they pick entries by workspace, search their texts, and work out which
 * use cases an entry serves and so whether it shows. Filtering keeps the array's order, so moving
 * an entry also moves it in the filtered lists. The tests expect 22 entries, split 6, 9 and 7 over
 * browse, operate and build, with the nine that serve files in front; adding, removing or moving
 * one can mean changing those numbers.
 */
import type { CatalogRisk } from '../../window/index.ts';

/** The workspaces by which Home arranges what the program can do. */
export type HomeWorkspaceId = 'browse' | 'operate' | 'build';

/**
 * An entry is listed under its workspace but may open elsewhere: Time Travel has workspace
 * 'operate' and target 'browse', so it counts among the nine of operate while
 * capabilityDestination gives 'browse'. Without a target the workspace itself is the destination.
 * The section is handed to workspaceAreas with the workspace to find the use cases, unless the id
 * has its own area in capabilities.ts. Deep links shows this: its section is 'speed', yet its area
 * is 'files' because the id is looked up first.
 */
export interface Capability {
  /**
   * Must be unique, and is more than a label: areasOfCapability in capabilities.ts is keyed by it.
   * Those keys are plain strings, so renaming an id here compiles without complaint, but the entry
   * then falls back to the areas of its workspace. A renamed 'cloudfront' would no longer be tied
   * to 'websites'.
   */
  id: string;
  /**
   * Searched along with the description and keywords, so rewording it can change which queries
   * find the entry.
   */
  title: string;
  /**
   * Search words match any part of this text, not whole words, and each may match in a different
   * field: 'glacier deep' takes 'glacier' from a title and 'deep' from the keywords.
   */
  description: string;
  /**
   * Decides the group in Home and, for an id without its own area, which use cases make the entry
   * visible.
   */
  workspace: HomeWorkspaceId;
  /** The part of the workspace that has it. */
  section?: string;
  /** Where it opens, when that is another workspace. */
  target?: 'browse' | 'cloudfront';
  /**
   * Has a wording in capabilityRiskLabels, where 'billable' reads 'May create AWS cost'. The
   * record there must cover every CatalogRisk, so a new level needs a label before it compiles.
   * Neither visibility nor search looks at it.
   */
  risk: CatalogRisk;
  /**
   * The type admits no false: an entry that works without a bucket leaves the field out.
   */
  requiresBucket?: true;
  /** Further words by which it is found. */
  keywords: string;
}

/** Everything the program can do, as Home lists it. */
export const capabilityCatalog: readonly Capability[] = [
  {
    id: 'object-browser',
    title: 'Object browser',
    description: 'Move through buckets and folders, and sort, filter and select what is in them.',
    workspace: 'browse',
    risk: 'safe',
    keywords: 'files objects list gallery prefix explorer',
  },
  {
    id: 'multi-search',
    title: 'Search across buckets',
    description: 'Find an object by its name, whichever bucket holds it.',
    workspace: 'browse',
    risk: 'billable',
    keywords: 'global everywhere find key file all',
  },
  {
    id: 'upload',
    title: 'Upload files and folders',
    description: 'Send any amount of data. An interrupted upload goes on where it stopped.',
    workspace: 'browse',
    risk: 'billable',
    requiresBucket: true,
    keywords: 'add put drag drop multipart resume transfer',
  },
  {
    id: 'url-upload',
    title: 'Upload from a URL',
    description: 'Store a file from the web in a bucket, without saving it on this computer first.',
    workspace: 'browse',
    risk: 'billable',
    requiresBucket: true,
    keywords: 'import remote http https link download',
  },
  {
    id: 'preview',
    title: 'Preview',
    description: 'Look at images, video, audio, PDF, tables and text right in the window.',
    workspace: 'browse',
    risk: 'safe',
    requiresBucket: true,
    keywords: 'open view photo picture movie document csv json code',
  },
  {
    id: 'sharing',
    title: 'Share links',
    description: 'Give someone without an AWS account a link to one object. It expires by itself.',
    workspace: 'browse',
    risk: 'safe',
    requiresBucket: true,
    keywords: 'presigned url temporary public send',
  },
  {
    id: 'glacier-restore',
    title: 'Glacier restore',
    description: 'Make archived objects readable again, for as many days as you need them.',
    workspace: 'operate',
    risk: 'billable',
    requiresBucket: true,
    keywords: 'deep archive thaw retrieve cold storage recovery',
  },
  {
    id: 'folder-sync',
    title: 'Folder sync',
    description: 'Keep a folder on this computer and one in a bucket the same.',
    workspace: 'operate',
    risk: 'destructive',
    keywords: 'backup mirror local two-way push pull watch',
  },
  {
    id: 'deep-links',
    title: 'Deep links',
    description: 'Copy a link that opens Corvane at the same bucket and folder for a colleague.',
    workspace: 'operate',
    section: 'speed',
    risk: 'safe',
    requiresBucket: true,
    keywords: 'url address bookmark team share location',
  },
  {
    id: 'time-travel',
    title: 'Time Travel',
    description: 'See a versioned bucket or folder as it was at an earlier moment, and bring it back.',
    workspace: 'operate',
    target: 'browse',
    risk: 'production',
    requiresBucket: true,
    keywords: 'versions history undelete recover point in time ransomware',
  },
  {
    id: 'batch',
    title: 'Batch operations',
    description: 'Copy, tag or restore millions of objects with one job that S3 runs.',
    workspace: 'operate',
    risk: 'destructive',
    requiresBucket: true,
    keywords: 'bulk manifest inventory jobs',
  },
  {
    id: 'bucket-settings',
    title: 'Bucket settings',
    description: 'Versioning, lifecycle, replication, notifications, inventory and metrics.',
    workspace: 'operate',
    target: 'browse',
    risk: 'production',
    requiresBucket: true,
    keywords: 'configuration rules expire events',
  },
  {
    id: 'guardrails',
    title: 'Guardrails and audit',
    description: 'Make a profile read-only, see what was changed, and scan for public objects.',
    workspace: 'operate',
    section: 'guardrails',
    risk: 'safe',
    keywords: 'security review safety log undo exposure scheduled scan protect',
  },
  {
    id: 'cost',
    title: 'Cost review',
    description: 'See what each bucket costs, and what you pay for without using it.',
    workspace: 'operate',
    risk: 'billable',
    keywords: 'money leaks bill price savings storage explorer',
  },
  {
    id: 'cloudfront',
    title: 'CloudFront delivery',
    description: 'Serve a bucket to the world, and find out why a page is slow or out of date.',
    workspace: 'operate',
    target: 'cloudfront',
    risk: 'production',
    keywords: 'cdn distribution edge cache invalidation',
  },
  {
    id: 'athena',
    title: 'Athena queries',
    description: 'Ask questions in SQL of the CSV, JSON and Parquet files in your buckets.',
    workspace: 'build',
    section: 'lakehouse',
    risk: 'billable',
    keywords: 'sql glue catalog analytics data lake',
  },
  {
    id: 's3-tables',
    title: 'S3 Tables',
    description: 'Browse Iceberg tables with their snapshots, and check on their upkeep.',
    workspace: 'build',
    section: 'lakehouse',
    risk: 'safe',
    keywords: 'table bucket namespace lakehouse schema maintenance',
  },
  {
    id: 'publish',
    title: 'Website publishing',
    description: 'Turn a local folder into a live site, and deploy only what changed.',
    workspace: 'build',
    section: 'publish',
    risk: 'production',
    keywords: 'static hosting deploy web page html signed url edge function',
  },
  {
    id: 'vectors',
    title: 'Vector search',
    description: 'Look into S3 vector indexes, and try out what a query finds in them.',
    workspace: 'build',
    section: 'retrieval',
    risk: 'billable',
    keywords: 'ai embeddings similarity semantic rag',
  },
  {
    id: 'knowledge-bases',
    title: 'Knowledge bases',
    description: 'Let a Bedrock model answer from the documents in a folder.',
    workspace: 'build',
    section: 'retrieval',
    risk: 'billable',
    requiresBucket: true,
    keywords: 'ai retrieval rag ingestion chat',
  },
  {
    id: 'event-pipelines',
    title: 'Event pipelines',
    description: 'See what runs when an object changes, and send an event to test it.',
    workspace: 'build',
    section: 'pipelines',
    risk: 'production',
    requiresBucket: true,
    keywords: 'notifications trigger queue topic eventbridge workflow',
  },
  {
    id: 'lambda',
    title: 'Lambda functions',
    description: 'Create, check and deploy a function that works on every new object.',
    workspace: 'build',
    section: 'pipelines',
    risk: 'production',
    requiresBucket: true,
    keywords: 'serverless code resize convert automation trigger',
  },
];
