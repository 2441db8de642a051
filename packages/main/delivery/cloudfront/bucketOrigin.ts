/** A bucket that a distribution reads, by the host name of the origin. */
interface BucketOrigin {
  bucketName: string;
  kind: 'rest' | 'website';
  /** Nothing for S3's global host name. */
  region: string | undefined;
}

const region = '(?<region>[a-z]{2}(-[a-z]+)+-\\d+)';
const suffix = 'amazonaws\\.com(\\.cn)?$';
/** S3's own host names, also those that are only still understood. */
const restHost = new RegExp(
  `^(?<bucket>.+)\\.s3(\\.(dualstack\\.)?${region}|-${region}|-external-1)?\\.${suffix}`,
);
const websiteHost = new RegExp(`^(?<bucket>.+)\\.s3-website[.-]${region}\\.${suffix}`);

/** The bucket that a host name leads to, or nothing when that is another server. */
export function bucketOrigin(domainName = ''): BucketOrigin | undefined {
  const host = domainName.toLowerCase();
  const website = websiteHost.exec(host)?.groups;
  const found = website ?? restHost.exec(host)?.groups;
  if (!found) return undefined;
  return { bucketName: found.bucket!, kind: website ? 'website' : 'rest', region: found.region };
}
