/** What makes a distribution that shows a folder of a bucket, or all of it. */
export const siteDistribution = (bucket: string, folder = '') => ({
  CallerReference: `${bucket}/${folder}`,
  Comment: '',
  Enabled: true,
  Origins: {
    Quantity: 1,
    Items: [
      {
        Id: 'files',
        DomainName: `${bucket}.s3.us-east-1.amazonaws.com`,
        OriginPath: folder && `/${folder}`,
        S3OriginConfig: { OriginAccessIdentity: '' },
      },
    ],
  },
  DefaultCacheBehavior: {
    TargetOriginId: 'files',
    ViewerProtocolPolicy: 'redirect-to-https' as const,
    CachePolicyId: '658327ea-f89d-4fab-a63d-7e88639e58f6',
  },
  ViewerCertificate: { CloudFrontDefaultCertificate: true },
});
