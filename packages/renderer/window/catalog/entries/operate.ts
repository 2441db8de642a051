/*
 * Lists what can be opened in the operate mode of the workspace, as plain data in five lists:
 * overview panels, recipes, guardrails, speed and agent access. Each list goes through entriesAt,
 * whose first argument holds what the entries have in common, so an entry writes a field such as
 * path itself only where it differs. The targets build on four base objects that are spread and
 * extended. The lists are joined in one export, which featureCatalog files under the Operate
 * group. The targets have no tool, action or tab, so findFeature reaches these entries by their
 * full id.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * Base of the targets in both the panels and the agents list. The const assertion keeps the
 * literal types, so 'workspace' does not widen to string when the object is spread. With a panel
 * added it gives { kind: 'workspace', mode: 'operate', operateView: 'overview', panel:
 * 'automation-center' }, a new object that leaves this one as it was.
 */
const overview = { kind: 'workspace', mode: 'operate', operateView: 'overview' } as const;
/**
 * Used as it is for the list of recipes, and with a recipe key added for a single one, where the
 * other bases take a panel key.
 */
const recipes = { kind: 'workspace', mode: 'operate', operateView: 'recipes' } as const;
/**
 * Guardrails and speed are told apart by section, not by operateView as the two bases above are. A
 * target built from this one therefore carries no operateView at all.
 */
const guardrails = { kind: 'workspace', mode: 'operate', section: 'guardrails' } as const;
const speed = { kind: 'workspace', mode: 'operate', section: 'speed' } as const;

/**
 * The first entry stands for the view as a whole: it targets the bare base and gives the shorter
 * path ['Operate'], while the others add a panel and leave the path to the shared one. Docs are
 * written on each entry because the pages differ; only the last two share a page, and the
 * directory browser opens it at a section. Risk is written just where an entry has one to state,
 * such as 'billable' for the search across accounts.
 */
const panels = entriesAt({ scope: 'global', path: ['Operate', 'Overview'] }, [
  {
    id: 'operate-overview',
    title: 'Operate overview',
    path: ['Operate'],
    target: overview,
    docs: { pageId: 'workspace-modes', section: 'Operate' },
    keywords: 'status summary dashboard',
  },
  {
    id: 'operate-automation-center',
    title: 'Automation Command Center',
    target: { ...overview, panel: 'automation-center' },
    docs: { pageId: 'automation-command-center' },
    keywords: 'background jobs running failed paused schedules',
  },
  {
    id: 'operate-global-search',
    title: 'Search objects across accounts',
    target: { ...overview, panel: 'global-search' },
    docs: { pageId: 'cross-bucket-search' },
    keywords: 'find key file name every profile global multi-account',
    risk: 'billable',
  },
  {
    id: 'operate-team-access-hub',
    title: 'Team Access Hub',
    target: { ...overview, panel: 'team-access-hub' },
    docs: { pageId: 'team-access-hub' },
    keywords: 'share handoff colleague onboarding profile json',
  },
  {
    id: 'operate-access-grants',
    title: 'S3 Access Grants',
    target: { ...overview, panel: 'access-grants' },
    docs: { pageId: 's3-access-grants' },
    keywords: 'permissions identity prefix users groups',
    risk: 'production',
  },
  {
    id: 'operate-storage-topology',
    title: 'Directory buckets & Multi-Region Access Points',
    target: { ...overview, panel: 'storage-topology' },
    docs: { pageId: 'storage-topology' },
    keywords: 'storage topology s3 express one zone mrap failover routing',
    risk: 'production',
  },
  {
    id: 'operate-directory-browser',
    title: 'Browse S3 Express directory buckets',
    target: { ...overview, panel: 'directory-browser' },
    docs: { pageId: 'storage-topology', section: 'Directory Buckets' },
    keywords: 'one zone low latency fast objects',
    searchBar: true,
  },
]);

/**
 * Here the docs are shared too: the four single recipes write none and rely on the section
 * 'Included Recipes' given once. The first entry is the list itself, so it names the same page
 * without a section, and the path ['Operate']. A new recipe needs only an id, a title, keywords
 * and a target with its recipe key.
 */
const steps = entriesAt(
  {
    scope: 'global',
    path: ['Operate', 'Recipes'],
    docs: { pageId: 'safe-workflow-recipes', section: 'Included Recipes' },
  },
  [
    {
      id: 'operate-recipes',
      title: 'Workflow recipes',
      path: ['Operate'],
      target: recipes,
      docs: { pageId: 'safe-workflow-recipes' },
      keywords: 'checklists guides step by step',
    },
    {
      id: 'operate-recipe-recoverable-bucket',
      title: 'Recipe: make a bucket recoverable',
      target: { ...recipes, recipe: 'recoverable-bucket' },
      keywords: 'versioning backup protect checklist',
    },
    {
      id: 'operate-recipe-lower-storage-cost',
      title: 'Recipe: lower storage cost',
      target: { ...recipes, recipe: 'lower-storage-cost' },
      keywords: 'save money cheaper bill lifecycle checklist',
    },
    {
      id: 'operate-recipe-external-upload',
      title: 'Recipe: receive files from others',
      target: { ...recipes, recipe: 'external-upload' },
      keywords: 'external upload request guests drop zone checklist',
    },
    {
      id: 'operate-recipe-publish-private-site',
      title: 'Recipe: publish a private site',
      target: { ...recipes, recipe: 'publish-private-site' },
      keywords: 'website cloudfront hosting checklist',
    },
  ],
);

/**
 * Apart from the first, the ids here start with 'powerhouse-' and not 'operate-'. findFeature
 * compares whole ids, so 'powerhouse-undo-window' finds its entry while the panel name
 * 'undo-window' does not match it: panel is not among the keys that namesOf reads. Dry-run and
 * undo point to the same docs section, so a renamed heading there concerns both entries.
 */
const safety = entriesAt({ scope: 'global', path: ['Operate', 'Guardrails'] }, [
  {
    id: 'operate-guardrails',
    title: 'Guardrails',
    path: ['Operate'],
    target: guardrails,
    docs: { pageId: 'powerhouse-guardrails' },
    keywords: 'safety protection security mistakes',
  },
  {
    id: 'powerhouse-security-control-center',
    title: 'Security Control Center',
    target: { ...guardrails, panel: 'security-control-center' },
    docs: { pageId: 'security-control-center' },
    keywords: 'public objects scan failures overview',
  },
  {
    id: 'powerhouse-read-only',
    title: 'Read-only mode',
    target: { ...guardrails, panel: 'read-only' },
    docs: { pageId: 'powerhouse-guardrails', section: 'Per-Profile Read-Only Mode' },
    keywords: 'lock unlock profile prevent changes protect',
  },
  {
    id: 'powerhouse-dry-run',
    title: 'Dry-run diffs',
    target: { ...guardrails, panel: 'dry-run' },
    docs: { pageId: 'powerhouse-guardrails', section: 'Dry-Run Diffs and Undo' },
    keywords: 'preview simulate before changes',
  },
  {
    id: 'powerhouse-undo-window',
    title: 'Undo recent changes',
    target: { ...guardrails, panel: 'undo-window' },
    docs: { pageId: 'powerhouse-guardrails', section: 'Dry-Run Diffs and Undo' },
    keywords: 'revert restore delete mistake window',
    risk: 'production',
  },
  {
    id: 'powerhouse-audit-log',
    title: 'Local audit log',
    target: { ...guardrails, panel: 'audit-log' },
    docs: { pageId: 'powerhouse-guardrails', section: 'Local Audit Log' },
    keywords: 'history activity what changed journal',
  },
  {
    id: 'powerhouse-scheduled-scans',
    title: 'Scheduled security scans',
    target: { ...guardrails, panel: 'scheduled-scans' },
    docs: { pageId: 'powerhouse-guardrails', section: 'Scheduled Security Scans' },
    keywords: 'automatic recurring daily weekly scanner',
    risk: 'billable',
  },
]);

/**
 * Within this module the name hides the global performance object of the platform, so
 * performance.now() would not work here. The page is the same for the four entries, but each
 * writes its docs in full because the section differs; the first has none and stands for the page
 * as a whole.
 */
const performance = entriesAt({ scope: 'global', path: ['Operate', 'Speed'] }, [
  {
    id: 'operate-speed',
    title: 'Speed',
    path: ['Operate'],
    target: speed,
    docs: { pageId: 'powerhouse-speed' },
    keywords: 'performance fast bandwidth',
  },
  {
    id: 'operate-speed-latency-budget',
    title: 'Large-bucket performance',
    target: { ...speed, panel: 'latency-budget' },
    docs: { pageId: 'powerhouse-speed', section: 'Large-Bucket Performance' },
    keywords: 'latency budget slow listing fast browsing',
  },
  {
    id: 'operate-speed-deep-links',
    title: 'Deep links to buckets and folders',
    target: { ...speed, panel: 'deep-links' },
    docs: { pageId: 'powerhouse-speed', section: 'Corvane Deep Links' },
    keywords: 'share url bookmark open',
  },
  {
    id: 'operate-speed-transfer-engine',
    title: 'Transfer speed & bandwidth limit',
    target: { ...speed, panel: 'transfer-engine' },
    docs: { pageId: 'powerhouse-speed', section: 'Transfer Engine' },
    keywords: 'engine throttle slow upload download preset concurrency',
  },
]);

/**
 * These entries have a path one level deeper than the overview panels, yet their targets still
 * build on the overview base: the panel key alone tells them apart. The first entry is the parent
 * of the others, so its own path stops at ['Operate', 'Overview'] and its title takes the place of
 * the third step. All four use one docs page, and the last three open it at a section.
 */
const agents = entriesAt({ scope: 'global', path: ['Operate', 'Overview', 'AI agent access'] }, [
  {
    id: 'operate-ai-agent-access',
    title: 'AI agent access (MCP)',
    path: ['Operate', 'Overview'],
    target: { ...overview, panel: 'ai-agent-access' },
    docs: { pageId: 'ai-agent-access' },
    keywords: 'assistant claude cursor gateway model context protocol server',
    risk: 'production',
  },
  {
    id: 'operate-ai-agent-connect',
    title: 'Connect an AI agent',
    target: { ...overview, panel: 'ai-agent-connect' },
    docs: { pageId: 'ai-agent-access', section: 'Connect Claude Code, Claude Desktop or Cursor' },
    keywords: 'mcp assistant claude cursor configuration',
  },
  {
    id: 'operate-ai-agent-approvals',
    title: 'Approve agent writes',
    target: { ...overview, panel: 'ai-agent-approvals' },
    docs: { pageId: 'ai-agent-access', section: 'Approving Agent Writes' },
    keywords: 'mcp ai assistant approval permission requests',
  },
  {
    id: 'operate-ai-agent-token',
    title: 'Agent access token',
    target: { ...overview, panel: 'ai-agent-token' },
    docs: { pageId: 'ai-agent-access', section: 'Security Model' },
    keywords: 'mcp ai assistant rotate revoke secret',
  },
]);

/**
 * Order is kept from here into the catalogue, where findFeature takes the first match. The ids
 * must differ across the five lists and from those of the other groups too, since the catalogue
 * test compares them all together.
 */
export const operateEntries = [...panels, ...steps, ...safety, ...performance, ...agents];
