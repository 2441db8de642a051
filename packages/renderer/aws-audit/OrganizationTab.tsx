/*
 * Lists the facts about an account and its organization, then one card for each Storage Lens
 * dashboard. `describeScope` turns the included and excluded buckets and regions of a dashboard
 * into one sentence, with `listScope` naming either side.
 */
import type { LensEvidence, OrganizationEvidence } from '@corvane/bridge/aws-audit/requests.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { Fact, Facts, SettingCard } from '../bucket-settings/index.ts';
import { Badge, InlineNotice, PageState } from '../ui/index.ts';

/** What the account belongs to, and what its Storage Lens dashboards report on. */
export function OrganizationTab({ evidence }: { evidence: OrganizationEvidence }) {
  // The parts do not depend on each other: if the organization could not be read, its error is
  // shown and the account and dashboards stay. Any feature set other than "ALL" is shown as
  // consolidated billing.
  const { accountId, organization, organizationError, configurations } = evidence;
  return (
    <>
      <Facts>
        <Fact name="Account">{accountId}</Fact>
        {organization && (
          <>
            <Fact name="Organization">{organization.id}</Fact>
            <Fact name="Management account">{organization.managementAccountId}</Fact>
            <Fact name="Features">{organization.featureSet === 'ALL' ? 'all' : 'consolidated billing'}</Fact>
          </>
        )}
      </Facts>
      {organizationError && <InlineNotice title="No organization to show">{organizationError}</InlineNotice>}
      <section aria-label="Storage Lens dashboards" className="grid gap-2">
        <h3 className="font-medium">Storage Lens dashboards</h3>
        {configurations.length > 0 ? (
          <ul className="grid gap-2">
            {configurations.map((lens) => (
              <LensCard key={lens.id} lens={lens} />
            ))}
          </ul>
        ) : (
          <PageState variant="empty" title="This account has no dashboards" />
        )}
      </section>
    </>
  );
}

function LensCard({ lens }: { lens: LensEvidence }) {
  // With an error the facts are left out altogether. An unread scope is empty too, and would
  // otherwise be described as "all buckets".
  const { id, enabled, organizationWide, homeRegion, error, cloudWatchEnabled } = lens;
  return (
    <SettingCard
      name={visibleText(id)}
      badges={
        <>
          <Badge variant="outline">{enabled ? 'on' : 'off'}</Badge>
          {organizationWide && <Badge variant="outline">whole organization</Badge>}
        </>
      }
    >
      {error ? (
        <p className="text-danger">Its scope could not be read: {visibleText(error)}</p>
      ) : (
        <Facts>
          {homeRegion && <Fact name="Home Region">{homeRegion}</Fact>}
          <Fact name="Reports on">{describeScope(lens)}</Fact>
          <Fact name="Advanced metrics">{cloudWatchEnabled ? 'on' : 'off'}</Fact>
        </Facts>
      )}
    </SettingCard>
  );
}

function describeScope({ include, exclude }: LensEvidence): string {
  // An empty side gives an empty string. No inclusion thus reads "all buckets", and no exclusion
  // adds nothing: including the bucket photos and excluding eu-west-1 gives "photos, without
  // eu-west-1".
  const named = listScope(include);
  const left = listScope(exclude);
  return `${named || 'all buckets'}${left && `, without ${left}`}`;
}

/**
 * Either side can be missing as a whole, or have only buckets or only regions; the defaults make
 * each of these an empty list.
 */
function listScope({ Buckets = [], Regions = [] }: LensEvidence['include'] & object = {}): string {
  // Strips the ARN down to the bucket name, in whichever partition: "arn:aws:s3:::photos" becomes
  // "photos". A text of another form stays whole.
  return [...Buckets.map((arn) => visibleText(arn.replace(/^arn:[^:]*:s3:::/, ''))), ...Regions].join(', ');
}
