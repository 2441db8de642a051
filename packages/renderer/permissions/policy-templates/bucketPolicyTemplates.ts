/** A policy for a common purpose. */
export interface BucketPolicyTemplate {
  id: string;
  name: string;
  description: string;
  useCase: string;
  /** What can go wrong with it. */
  risk?: string;
  /** The policy's text for a bucket. */
  template: (given: { bucketName: string }) => string;
}

export const bucketPolicyTemplates: readonly BucketPolicyTemplate[] = [];
