/*
 * Describes the developer features of a bucket: the developer tools launcher with its tabs,
 * further code and Lambda tools, and the infrastructure export formats. Two groups are written out
 * by hand, and the third is generated from a small table of formats. entriesAt merges the shared
 * fields into all three, and the results are joined into one array.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * This group shares a default risk of 'safe', which the two-pane compare raises to 'destructive'
 * and the Lambda builder to 'production'. A new entry that says nothing is therefore labelled
 * 'safe', so check the risk when adding one. The first entry has no tab and sits one path level
 * higher than the rest.
 */
const launcher = entriesAt(
  { scope: 'bucket', path: ['Browse', 'More', 'Tools', 'Developer tools'], risk: 'safe' },
  [
    {
      id: 'developer-tools',
      title: 'Developer tools',
      path: ['Browse', 'More', 'Tools'],
      target: { kind: 'bucket', tool: 'developer-tool' },
      docs: { pageId: 'developer-tools-launcher' },
      keywords: 'utilities diff lambda sync uri',
    },
    {
      id: 'developer-diff-object-diff',
      title: 'Compare two objects',
      target: { kind: 'bucket', tool: 'developer-tool', tab: 'diff:object-diff' },
      docs: { pageId: 's3-diff', section: 'Using the Diff Tool' },
      keywords: 'diff tool difference content files',
    },
    {
      id: 'developer-diff-bucket-diff',
      title: 'Compare two buckets',
      target: { kind: 'bucket', tool: 'developer-tool', tab: 'diff:bucket-diff' },
      docs: { pageId: 's3-diff', section: 'Using the Diff Tool' },
      keywords: 'diff tool difference missing objects',
    },
    {
      id: 'developer-two-pane-sync',
      title: 'Two-pane compare',
      target: { kind: 'bucket', tool: 'developer-tool', tab: 'dragdrop' },
      docs: { pageId: 'cross-bucket-ops' },
      keywords: 'sync side by side local folder mirror copy between buckets commander',
      risk: 'destructive',
    },
    {
      id: 'developer-uri-builder',
      title: 'S3 URI builder',
      target: { kind: 'bucket', tool: 'developer-tool', tab: 'uri' },
      docs: { pageId: 's3-uri-builder' },
      keywords: 'url arn address https path-style virtual-hosted',
    },
    {
      id: 'developer-lambda-builder',
      title: 'Lambda builder',
      target: { kind: 'bucket', tool: 'developer-tool', tab: 'lambda' },
      docs: { pageId: 'lambda-builder' },
      keywords: 'function serverless deploy create trigger',
      risk: 'production',
    },
  ],
);

/**
 * No default risk applies here, so the two code generation entries come out without the key. The
 * AWS CLI console overrides scope, path and target kind, as it is opened from the top bar and
 * needs no bucket.
 */
const tools = entriesAt({ scope: 'bucket', path: ['Browse', 'More', 'Tools'] }, [
  {
    id: 'developer-lambda-triggers',
    title: 'Lambda triggers',
    target: { kind: 'bucket', tool: 'lambda-triggers' },
    docs: { pageId: 'trigger-management' },
    keywords: 'functions serverless events invoke',
    risk: 'production',
  },
  {
    id: 'bucket-generate-code',
    title: 'Generate code',
    target: { kind: 'bucket', tool: 'code-generation', tab: 'code' },
    docs: { pageId: 'code-generation' },
    keywords: 'sdk snippet program python javascript typescript java go',
  },
  {
    id: 'bucket-generate-code-setup',
    title: 'Set up an AWS SDK',
    target: { kind: 'bucket', tool: 'code-generation', tab: 'setup' },
    docs: { pageId: 'code-generation', section: 'How to Use' },
    keywords: 'install code generator library package getting started',
  },
  {
    id: 'developer-aws-cli',
    title: 'AWS CLI console',
    scope: 'global',
    path: ['Top bar', 'More'],
    target: { kind: 'topbar', action: 'aws-cli' },
    docs: { pageId: 'cli-integration' },
    keywords: 'terminal shell command line',
    risk: 'production',
  },
]);

/**
 * One row yields one catalog entry. The tab value goes into both the id and the target, so
 * changing it also changes the entry's id.
 */
const formats = [
  { tab: 'cdk-ts', title: 'AWS CDK (TypeScript)' },
  { tab: 'cdk-py', title: 'AWS CDK (Python)' },
  { tab: 'cloudformation', title: 'CloudFormation' },
  { tab: 'sam', title: 'AWS SAM' },
  { tab: 'terraform', title: 'Terraform' },
];

/**
 * Docs and keywords are shared, leaving the title to tell the formats apart. The row with tab
 * 'sam' becomes id 'developer-iac-sam', title 'AWS SAM' and a target with tool 'iac-export' and
 * tab 'sam'.
 */
const infrastructure = entriesAt(
  {
    scope: 'bucket',
    path: ['Browse', 'More', 'Tools', 'Export infrastructure'],
    docs: { pageId: 'iac-export', section: 'Supported Formats' },
    keywords: 'iac infrastructure as code template stack',
  },
  formats.map(({ tab, title }) => ({
    id: `developer-iac-${tab}`,
    title,
    target: { kind: 'bucket', tool: 'iac-export', tab },
  })),
);

/**
 * Gives 6 + 4 + 5 = 15 entries; the last number grows with the formats table.
 */
export const developerToolEntries = [...launcher, ...tools, ...infrastructure];
