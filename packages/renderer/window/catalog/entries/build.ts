/*
 * Describes the four sections of the 'build' workspace and the panels inside them. For each
 * section a constant holds the target of the section itself; the section's landing entry uses it
 * unchanged, and the panel entries spread it and add a panel name. entriesAt then adds the global
 * scope and the section's path, which the landing entries shorten to ['Build'] because they sit
 * one level higher. The four groups are joined into one array at module load.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * These four constants are the single place where a section's name is written for its targets, so
 * renaming a section here reaches its landing entry and its panels alike. The as const assertion
 * keeps 'workspace', 'build' and the section name as literal types, where a plain object would
 * widen them to string, and makes the properties readonly for the type checker.
 */
const lakehouse = { kind: 'workspace', mode: 'build', section: 'lakehouse' } as const;
const publish = { kind: 'workspace', mode: 'build', section: 'publish' } as const;
const retrieval = { kind: 'workspace', mode: 'build', section: 'retrieval' } as const;
/**
 * Landing entries hold these objects by reference, while { ...pipelines, panel: 'test-fire' }
 * creates a new object with kind, mode, section and panel. Adding a panel to an entry therefore
 * never alters the constant.
 */
const pipelines = { kind: 'workspace', mode: 'build', section: 'pipelines' } as const;

/**
 * The panel name matches the id after 'powerhouse-', here and in the three groups below:
 * 'powerhouse-query-health' targets panel 'query-health'. The landing entry has the prefix
 * 'build-' and no panel. Several entries may cite the same docs section, as query health and
 * catalog hygiene do, so a docs reference does not identify an entry. Time travel, maintenance and
 * making a prefix queryable are the billable ones.
 */
const tables = entriesAt({ scope: 'global', path: ['Build', 'Lakehouse'] }, [
  {
    id: 'build-lakehouse',
    title: 'Lakehouse',
    path: ['Build'],
    target: lakehouse,
    docs: { pageId: 'powerhouse-lakehouse' },
    keywords: 's3 tables athena glue iceberg data lake warehouse',
  },
  {
    id: 'powerhouse-table-buckets',
    title: 'S3 table buckets',
    target: { ...lakehouse, panel: 'table-buckets' },
    docs: { pageId: 'powerhouse-lakehouse', section: 'Browse S3 Tables' },
    keywords: 'iceberg namespaces tables browse',
  },
  {
    id: 'powerhouse-iceberg-maintenance',
    title: 'Iceberg table maintenance',
    target: { ...lakehouse, panel: 'iceberg-maintenance' },
    docs: { pageId: 'powerhouse-lakehouse', section: 'Browse S3 Tables' },
    keywords: 'compaction snapshots expire cleanup',
    risk: 'billable',
  },
  {
    id: 'powerhouse-make-queryable',
    title: 'Make a prefix queryable',
    target: { ...lakehouse, panel: 'make-queryable' },
    docs: { pageId: 'powerhouse-lakehouse', section: 'Make an S3 Prefix Queryable' },
    keywords: 'sql athena glue table schema inference folder',
    risk: 'billable',
  },
  {
    id: 'powerhouse-table-time-travel',
    title: 'Query a table as it was',
    target: { ...lakehouse, panel: 'table-time-travel' },
    docs: { pageId: 'powerhouse-lakehouse', section: 'Iceberg Time Travel' },
    keywords: 'time travel snapshot history past',
    risk: 'billable',
  },
  {
    id: 'powerhouse-query-health',
    title: 'Query cost & partition health',
    target: { ...lakehouse, panel: 'query-health' },
    docs: { pageId: 'powerhouse-lakehouse', section: 'Query Cost, Partition Health & Catalog Hygiene' },
    keywords: 'athena scan expensive advice partitions',
  },
  {
    id: 'powerhouse-catalog-hygiene',
    title: 'Catalog hygiene',
    target: { ...lakehouse, panel: 'catalog-hygiene' },
    docs: { pageId: 'powerhouse-lakehouse', section: 'Query Cost, Partition Health & Catalog Hygiene' },
    keywords: 'glue schema drift stale tables clean up',
  },
]);

/**
 * The landing entry is the one that replaces the path; the seven panels inherit ['Build',
 * 'Publish']. Risk follows the single panel, not the section: the three deploy entries and the
 * edge functions are marked 'production', while the landing entry, the two cache panels and signed
 * delivery have no risk key. A new panel that changes a live site needs its own risk, because
 * nothing in the shared fields supplies one.
 */
const sites = entriesAt({ scope: 'global', path: ['Build', 'Publish'] }, [
  {
    id: 'build-publish',
    title: 'Publish',
    path: ['Build'],
    target: publish,
    docs: { pageId: 'powerhouse-publish' },
    keywords: 'website deploy hosting static site pipeline',
  },
  {
    id: 'powerhouse-site-deploy',
    title: 'Deploy a site',
    target: { ...publish, panel: 'site-deploy' },
    docs: { pageId: 'powerhouse-publish', section: 'Preview and Deploy' },
    keywords: 'website publish folder live cloudfront hosting',
    risk: 'production',
  },
  {
    id: 'powerhouse-deploy-environments',
    title: 'Deploy environments',
    target: { ...publish, panel: 'deploy-environments' },
    docs: { pageId: 'powerhouse-publish', section: 'Deployment Architecture' },
    keywords: 'staging production preview website',
    risk: 'production',
  },
  {
    id: 'powerhouse-incremental-deploy',
    title: 'Incremental deploys & invalidations',
    target: { ...publish, panel: 'incremental-deploy' },
    docs: { pageId: 'powerhouse-publish', section: 'Incremental Invalidations' },
    keywords: 'changed files only cache purge website',
    risk: 'production',
  },
  {
    id: 'powerhouse-cache-visualizer',
    title: 'Cache behavior visualizer',
    target: { ...publish, panel: 'cache-visualizer' },
    docs: { pageId: 'powerhouse-publish', section: 'Cache Behavior Visualizer' },
    keywords: 'cloudfront paths rules ttl',
  },
  {
    id: 'powerhouse-cache-miss',
    title: 'Debug cache misses',
    target: { ...publish, panel: 'cache-miss' },
    docs: { pageId: 'powerhouse-publish', section: 'Cache Behavior Visualizer' },
    keywords: 'cloudfront hit ratio stale debugger',
  },
  {
    id: 'powerhouse-signed-delivery',
    title: 'CloudFront signed URLs & cookies',
    target: { ...publish, panel: 'signed-delivery' },
    docs: { pageId: 'powerhouse-publish', section: 'Signed Delivery and Edge Functions' },
    keywords: 'private content share protect delivery',
  },
  {
    id: 'powerhouse-edge-functions',
    title: 'CloudFront Functions',
    target: { ...publish, panel: 'edge-functions' },
    docs: { pageId: 'powerhouse-publish', section: 'Signed Delivery and Edge Functions' },
    keywords: 'edge javascript redirect rewrite headers',
    risk: 'production',
  },
]);

/**
 * The path says 'AI retrieval', the wording of the title, whereas the targets use the section name
 * 'retrieval'; the two strings serve different purposes and can change independently. Similarity
 * search, vector transfer and the knowledge base are marked billable. The inspector and the
 * transfer share a docs section but open different panels.
 */
const vectors = entriesAt({ scope: 'global', path: ['Build', 'AI retrieval'] }, [
  {
    id: 'build-retrieval',
    title: 'AI retrieval',
    path: ['Build'],
    target: retrieval,
    docs: { pageId: 'powerhouse-ai-retrieval' },
    keywords: 's3 vectors bedrock rag embeddings semantic search',
  },
  {
    id: 'powerhouse-vector-browser',
    title: 'Vector buckets & indexes',
    target: { ...retrieval, panel: 'vector-browser' },
    docs: { pageId: 'powerhouse-ai-retrieval', section: 'Vector Buckets and Indexes' },
    keywords: 'embeddings browse s3 vectors',
  },
  {
    id: 'powerhouse-similarity-query',
    title: 'Similarity search',
    target: { ...retrieval, panel: 'similarity-query' },
    docs: { pageId: 'powerhouse-ai-retrieval', section: 'Similarity Playground' },
    keywords: 'semantic query nearest playground embeddings',
    risk: 'billable',
  },
  {
    id: 'powerhouse-vector-inspector',
    title: 'Vector inspector',
    target: { ...retrieval, panel: 'vector-inspector' },
    docs: { pageId: 'powerhouse-ai-retrieval', section: 'Vector Inspector and JSONL Transfer' },
    keywords: 'embeddings metadata look up',
  },
  {
    id: 'powerhouse-vector-transfer',
    title: 'Import or export vectors',
    target: { ...retrieval, panel: 'vector-transfer' },
    docs: { pageId: 'powerhouse-ai-retrieval', section: 'Vector Inspector and JSONL Transfer' },
    keywords: 'jsonl json lines embeddings backup',
    risk: 'billable',
  },
  {
    id: 'powerhouse-prefix-knowledge-base',
    title: 'Knowledge base from a prefix',
    target: { ...retrieval, panel: 'prefix-knowledge-base' },
    docs: { pageId: 'powerhouse-ai-retrieval', section: 'Prefix to Knowledge Base' },
    keywords: 'bedrock rag documents folder create chat',
    risk: 'billable',
  },
  {
    id: 'powerhouse-ingestion-monitor',
    title: 'Ingestion monitor',
    target: { ...retrieval, panel: 'ingestion-monitor' },
    docs: { pageId: 'powerhouse-ai-retrieval', section: 'Ingestion Monitor and Cost Lens' },
    keywords: 'bedrock knowledge base sync jobs status',
  },
  {
    id: 'powerhouse-vector-cost',
    title: 'Vector cost lens',
    target: { ...retrieval, panel: 'vector-cost' },
    docs: { pageId: 'powerhouse-ai-retrieval', section: 'Ingestion Monitor and Cost Lens' },
    keywords: 'price bill embeddings storage queries',
  },
]);

/**
 * Only the test-fire panel carries a risk, 'production'. The pipeline graph and the templates
 * inherit just scope and path, so their results have no risk key, and neither does the landing
 * entry.
 */
const events = entriesAt({ scope: 'global', path: ['Build', 'Pipelines'] }, [
  {
    id: 'build-pipelines',
    title: 'Event pipelines',
    path: ['Build'],
    target: pipelines,
    docs: { pageId: 'powerhouse-pipelines' },
    keywords: 'automation notifications lambda workflow',
  },
  {
    id: 'powerhouse-pipeline-view',
    title: 'Pipeline graph',
    target: { ...pipelines, panel: 'pipeline-view' },
    docs: { pageId: 'powerhouse-pipelines', section: 'Pipeline Graph' },
    keywords: 'event notifications destinations sns sqs lambda diagram',
  },
  {
    id: 'powerhouse-test-fire',
    title: 'Test-fire an S3 event',
    target: { ...pipelines, panel: 'test-fire' },
    docs: { pageId: 'powerhouse-pipelines', section: 'Test-Fire an S3 Event' },
    keywords: 'lambda invoke try trigger sample',
    risk: 'production',
  },
  {
    id: 'powerhouse-pipeline-templates',
    title: 'Pipeline templates',
    target: { ...pipelines, panel: 'pipeline-templates' },
    docs: { pageId: 'powerhouse-pipelines', section: 'Pipeline Templates' },
    keywords: 'lambda examples thumbnails start',
  },
]);

/**
 * Gives 7 + 8 + 8 + 4 = 27 entries, with each section's landing entry ahead of its panels. The
 * groups stay in the order in which their constants are declared.
 */
export const buildEntries = [...tables, ...sites, ...vectors, ...events];
