import { request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';

type PipelineNodeKind = 'bucket' | 'lambda' | 'sns' | 'sqs' | 'eventbridge';

export interface PipelineNode {
  /** The ARN of a function, a topic or a queue. */
  id: string;
  kind: PipelineNodeKind;
  label: string;
}

/** A notification: what it tells of, and to whom. */
export interface PipelineEdge {
  from: string;
  to: string;
  events: string[];
  /** Such as "Prefix=images/". */
  filters: string[];
}

/** Where the events of a bucket go. The bucket comes first. */
export interface PipelineGraph {
  nodes: PipelineNode[];
  edges: PipelineEdge[];
}

/** How a function has answered a made-up event. */
export interface TestFireResult {
  /** False where the function reported an error: then `payload` describes it. */
  success: boolean;
  statusCode?: number | undefined;
  functionError?: string | undefined;
  payload: string;
  /** The end of its log. */
  logs: string;
  /** What it was sent. */
  event: object;
}

export interface TestFire {
  region: string;
  bucket: string;
  key: string;
  /** Its name or its ARN. */
  functionName: string;
  confirm: boolean;
}

/** What happens to the events of a bucket. */
export const pipelineRequests = {
  zavuPipelinesGet: request<
    { region?: string | undefined; bucket: string },
    /** `raw` is the configuration as S3 has answered it. */
    Answer<{ graph: PipelineGraph; raw: object }>
  >('zavu:pipelines:get', 'reads'),
  zavuPipelinesTestFire: request<TestFire, TestFireResult | (CodedFailure & { allowed?: false })>(
    'zavu:pipelines:testFire',
    'checked',
  ),
};
