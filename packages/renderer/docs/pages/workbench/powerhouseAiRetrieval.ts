/*
 * Supplies the help text on vector search and Bedrock knowledge bases. It starts with making a
 * bucket and an index, goes on to asking questions and moving vectors, then shows the other way,
 * in which Bedrock reads a folder and the index is made along. Both ways lead to the same place
 * for questions, "Similarity search".
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * One rule runs through the sections: question and stored vectors must come from the same model.
 * An index made for 1,024 numbers cannot be changed to take 768 later, so another model of that
 * size needs a new index. Hits are ranked by distance, so 0.1 is a better match than 0.4. An
 * import is refused as a whole on one bad line, while equal keys replace what is there.
 */
export const powerhouseAiRetrieval: DocsPageText = {
  id: 'powerhouse-ai-retrieval',
  title: 'AI Retrieval: S3 Vectors & Bedrock',
  sections: [
    {
      heading: 'Vector Buckets and Indexes',
      content:
        'Vectors are numbers that stand for what a text or picture is about. S3 keeps them in buckets of their own.',
      steps: [
        'Open Build and there “AI retrieval”.',
        'Choose the Region of your vectors.',
        'Press “New vector bucket”, or choose one.',
        'Press “New index”.',
        'Enter how many numbers your model makes, and its distance. Neither can be changed later.',
      ],
    },
    {
      heading: 'Similarity Playground',
      content: 'Ask the index what is nearest to your question.',
      steps: [
        'Choose an index.',
        'Go to “Similarity search”.',
        'Pick the model that has made its vectors.',
        'Type a question in your own words.',
        'Press “Search”.',
      ],
      tips: [
        'With another model than that of the index, the results are wrong.',
        'The number beside a hit is a distance: smaller is nearer.',
        'A filter narrows it down, such as to one year.',
        'Each question is billed twice: by the model and by S3 Vectors.',
      ],
    },
    {
      heading: 'Vector Inspector and JSONL Transfer',
      content: 'Look at single vectors, with what was stored beside them, and take all of them along.',
      steps: [
        'Go to “Vector inspector”.',
        'Look up a key, or go through the list.',
        'Press “Export all vectors…” in the next panel to save them.',
        'To bring them into another index, choose that, and press “Choose a file to import…”.',
      ],
      tips: ['One wrong line, and nothing is imported.', 'Vectors with the same keys are replaced.'],
    },
    {
      heading: 'Prefix to Knowledge Base',
      content:
        'Amazon Bedrock reads a folder of texts. Then you ask a question, and get the passages that fit it best. The index is made along.',
      steps: [
        'Make a role in IAM that Bedrock may take on.',
        'Go to “Knowledge base from a folder”.',
        'Name the folder, the role and the model.',
        'Press “Create and read the folder”.',
        'Wait until the “Ingestion monitor” says that it has been read.',
        'Ask your first question in “Similarity search”.',
      ],
      tips: [
        'Leave drafts out of the folder: they are found, too.',
        'Deleting a file does not make Bedrock forget it. Let it read the folder again.',
      ],
    },
    {
      heading: 'Ingestion Monitor and Cost Lens',
      content:
        'The monitor shows what Bedrock has read, and why it could not read the rest. The cost lens tells what the index costs a month by the list prices of one Region.',
    },
  ],
  relatedPages: ['previewing', 'bucket-cost', 'powerhouse-guardrails'],
};
