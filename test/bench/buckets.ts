/*
 * Answers the requests that concern a whole bucket. Each operation takes a `Call` and returns an
 * `Answer` or throws an `S3Error`; those on an existing bucket go through `bucketOf`, which
 * refuses unknown names. Creating and deleting change the shared `buckets` map, so later calls see
 * the result at once.
 */
import { textOf } from '../aws/xml.ts';
import { Bucket } from './bucket.ts';
import { bucketOf, type Call, type Operations } from './call.ts';
import { listObjects, listVersions } from './listing.ts';
import { S3Error } from './s3Error.ts';

/** Buckets themselves, and what is in them. */
export const bucketOperations: Operations = {
  ListBuckets({ buckets }) {
    const list = [...buckets].map(([name, bucket]) => {
      const created = bucket.created.toISOString();
      return `<Bucket><Name>${name}</Name><CreationDate>${created}</CreationDate></Bucket>`;
    });
    return {
      body: `<ListAllMyBucketsResult><Buckets>${list.join('')}</Buckets></ListAllMyBucketsResult>`,
    };
  },
  CreateBucket({ buckets, bucketName, region, body }) {
    // A request without a constraint is accepted. One that names a place must name the region of
    // this server: with "garage", "eu-west-1" is refused with 400.
    const place = textOf(body.toString(), 'LocationConstraint');
    // "auto" is a word to sign with, and names no place.
    if (place && (place !== region || place === 'auto'))
      throw new S3Error(400, 'InvalidLocationConstraint', 'The specified location-constraint is not valid', {
        LocationConstraint: place,
      });
    if (buckets.has(bucketName))
      throw new S3Error(
        409,
        'BucketAlreadyOwnedByYou',
        'Your previous request to create the named bucket succeeded and you already own it.',
        { BucketName: bucketName },
      );
    buckets.set(bucketName, new Bucket({}));
    return { headers: { location: `/${bucketName}` } };
  },
  DeleteBucket(call) {
    if (!bucketOf(call).isEmpty)
      throw new S3Error(409, 'BucketNotEmpty', 'The bucket you tried to delete is not empty', {
        BucketName: call.bucketName,
      });
    call.buckets.delete(call.bucketName);
    return { status: 204 };
  },
  HeadBucket(call) {
    // Called only for its error when the bucket does not exist.
    bucketOf(call);
    return { headers: { 'x-amz-bucket-region': call.region } };
  },
  GetBucketLocation(call) {
    bucketOf(call);
    // S3 leaves the constraint empty for us-east-1, and clients expect that.
    const region = call.region === 'us-east-1' ? '' : call.region;
    return { body: `<LocationConstraint>${region}</LocationConstraint>` };
  },
  GetBucketVersioning(call) {
    const status = bucketOf(call).keepsVersions ? '<Status>Enabled</Status>' : '';
    return { body: `<VersioningConfiguration>${status}</VersioningConfiguration>` };
  },
  ListObjectsV2: (call) => list(call, listObjects),
  ListObjectVersions: (call) => list(call, listVersions),
};

/**
 * Keeps each finished body under the query that asked for it, so that a repeated request costs no
 * new listing. The same parameters in another order are another key. Nothing is dropped here, so
 * this relies on `listings` holding only bodies that still fit the bucket.
 */
function list(call: Call, write: typeof listObjects) {
  const bucket = bucketOf(call);
  const asked = JSON.stringify(call.query);
  const made = bucket.listings.get(asked);
  const body = made ?? Buffer.from(write(call.bucketName, bucket, call.query));
  bucket.listings.set(asked, body);
  return { headers: { 'content-type': 'application/xml' }, body };
}
