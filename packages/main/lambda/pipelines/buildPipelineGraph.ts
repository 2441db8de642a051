/*
 * Turns a bucket's notification configuration into nodes and edges, with the bucket as the source
 * of each edge. Receivers are identified by ARN, so edges can refer to them directly.
 */
import type { NotificationConfiguration } from '@aws-sdk/client-s3';
import type { PipelineGraph } from '@corvane/bridge/lambda/pipelines.ts';
import { notificationsByKind } from '../notifications/notificationConflicts.ts';

/** Draws where a bucket's events go: each receiver once, and each notification. */
export function buildPipelineGraph(bucket: string, found: NotificationConfiguration): PipelineGraph {
  const from = `bucket:${bucket}`;
  const graph: PipelineGraph = { nodes: [{ id: from, kind: 'bucket', label: bucket }], edges: [] };
  const [functions, queues, topics] = notificationsByKind(found);
  // This order decides the order of the nodes: functions, then topics, then queues. The labels in
  // `kind` come with the entries.
  for (const [kind, entries] of [functions!, topics!, queues!]) {
    for (const { LambdaFunctionArn: to, Events = [], Filter } of entries) {
      if (!to) continue;
      // Two notifications to one function, say for `a/` and `b/`, share a node but keep an edge
      // each.
      if (!graph.nodes.some(({ id }) => id === to))
        graph.nodes.push({ id: to, kind, label: to.split(':').at(-1) || to });
      const filters = (Filter?.Key?.FilterRules ?? []).map(({ Name, Value }) => `${Name}=${Value}`);
      graph.edges.push({ from, to, events: [...Events], filters });
    }
  }
  if (found.EventBridgeConfiguration) {
    const to = 'eventbridge:default';
    graph.nodes.push({ id: to, kind: 'eventbridge', label: 'default' });
    graph.edges.push({ from, to, events: ['via EventBridge'], filters: [] });
  }
  return graph;
}
