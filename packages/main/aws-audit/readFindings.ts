/*
 * Asks IAM Access Analyzer for the Region's analyzers, then each active one in turn for its active
 * findings about one bucket. Results go straight into the caller's arrays, which is why they
 * outlast a later failure. Of each listing one page of at most 50 is read.
 */
import type { AccessAnalyzer, AnalyzerSummary, FindingSummaryV2 } from '@aws-sdk/client-accessanalyzer';
import type { AnalyzerFinding, BucketEvidence } from '@corvane/bridge/aws-audit/requests.ts';

/** Adds to the evidence what the account's analyzers have found about a bucket. What it has added stays when it fails. */
export async function readFindings(
  client: AccessAnalyzer,
  bucketArn: string,
  { analyzers, findings, warnings }: Pick<BucketEvidence, 'analyzers' | 'findings' | 'warnings'>,
): Promise<void> {
  const reply = await client.listAnalyzers({ maxResults: 50 });
  const active = (reply.analyzers ?? []).filter(({ status }) => status === 'ACTIVE');
  // Added before the first request for findings, so the analyzers are known even if that request
  // is denied.
  analyzers.push(...active.map(({ arn, name, type, status }) => ({ arn, name, type, status })));
  for (const analyzer of active) {
    const page = await client.listFindingsV2({
      analyzerArn: analyzer.arn,
      filter: { resource: { eq: [bucketArn] }, status: { eq: ['ACTIVE'] } },
      maxResults: 50,
    });
    findings.push(...(page.findings ?? []).map((finding) => normalizeAnalyzerFinding(finding, analyzer)));
    if (page.nextToken)
      warnings.push(`Access Analyzer ${analyzer.name} has more than 50 active findings for this resource.`);
  }
  // Disabled analyzers count as none: an empty list of findings would otherwise look like a bucket
  // without outside access.
  if (!active.length)
    warnings.push('No active account or organization Access Analyzer was found in this Region.');
}

function normalizeAnalyzerFinding(
  { id, resource, resourceType, status, findingType, error, ...finding }: FindingSummaryV2,
  analyzer: AnalyzerSummary,
): AnalyzerFinding {
  return {
    id,
    analyzerName: analyzer.name,
    analyzerType: analyzer.type,
    resource,
    resourceType,
    ownerAccount: finding.resourceOwnerAccount,
    status,
    findingType,
    createdAt: finding.createdAt?.toISOString(),
    updatedAt: finding.updatedAt?.toISOString(),
    error,
  };
}
