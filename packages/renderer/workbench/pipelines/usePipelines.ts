import { useRead } from '../../requests/index.ts';

/** Where the events of a bucket go. */
export function usePipelines(bucketName: string) {
  return useRead({
    key: ['pipelines', bucketName],
    request: () => api.zavuPipelinesGet({ bucket: bucketName }),
  });
}

/** The name of a function by its ARN, with the version or the alias that is called. */
export const functionNameOf = (arn: string) => arn.split(':').slice(6).join(':');
