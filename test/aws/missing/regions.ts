import { HeadBucketCommand, type S3Client } from '@aws-sdk/client-s3';
import { errorReply, wrongRegion } from '../awsError.ts';
import { type AwsRequest, bucketInHost } from '../request.ts';

/** The Regions of buckets: moto knows them, but serves every bucket to every Region. */
export class Regions {
  #moto: S3Client;
  #known = new Map<string, Promise<string | undefined>>();

  constructor(moto: S3Client) {
    this.#moto = moto;
  }

  /** To call when a bucket has come or gone. */
  forget(): void {
    this.#known.clear();
  }

  of(bucket: string): Promise<string | undefined> {
    const known = this.#known.get(bucket);
    if (known) return known;
    const region = this.#moto.send(new HeadBucketCommand({ Bucket: bucket })).then(
      (reply) => reply.BucketRegion,
      () => undefined,
    );
    this.#known.set(bucket, region);
    return region;
  }

  /** Sends a request that is signed for another Region than its bucket's to the right one, as S3 does. */
  async redirect(request: AwsRequest): Promise<Response | undefined> {
    const { bucket, region: signed, operation } = request;
    if (!bucket || !signed || operation === 'CreateBucket') return undefined;
    const inHost = bucketInHost(request) !== undefined;
    if (operation === 'GetBucketLocation' && !inHost) return undefined; // S3 answers it in every Region
    const region = await this.of(bucket);
    if (!region || region === signed) return undefined;
    const headers = { 'x-amz-bucket-region': region };
    if (!inHost)
      return errorReply(request, {
        status: 301,
        code: 'PermanentRedirect',
        message:
          'The bucket you are attempting to access must be addressed using the specified endpoint. ' +
          'Please send all future requests to this endpoint.',
        details: { Endpoint: `${bucket}.s3.${region}.amazonaws.com`, Bucket: bucket },
        headers,
      });
    // A host name with the bucket in it leads to the right Region, which then refuses the signature.
    return errorReply(request, { ...wrongRegion(signed, region), headers });
  }

  /** Adds to the reply of a ListBuckets with parameters the pages and Regions that it has at S3. */
  async completeList(request: AwsRequest, xml: string): Promise<string> {
    const { 'max-buckets': size = 10_000, 'continuation-token': after = '' } = request.query;
    const all = [...xml.matchAll(/<Bucket>.*?<Name>(.*?)<\/Name>.*?(?=<\/Bucket>)/gs)]
      .map(([start, name = '']) => ({ start, name }))
      .filter(({ name }) => name > after)
      .sort((a, b) => (a.name < b.name ? -1 : 1));
    const page = all.slice(0, Number(size));
    const buckets = page.map(
      async ({ start, name }) => `${start}<BucketRegion>${await this.of(name)}</BucketRegion></Bucket>`,
    );
    const token =
      page.length < all.length ? `<ContinuationToken>${page.at(-1)?.name}</ContinuationToken>` : '';
    const list = `<Buckets>${(await Promise.all(buckets)).join('')}</Buckets>${token}`;
    return xml.replace(/<Buckets>.*<\/Buckets>|<Buckets *\/>/s, () => list);
  }
}
