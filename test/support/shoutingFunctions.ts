/*
 * Holds one Lambda function in two languages, as deploy parameters that tests can hand over. Both
 * read the objects an event names and store the text in capitals below "loud/". Neither looks at
 * the folder, so they handle whatever keys the event brings.
 */
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';

/**
 * S3 events carry keys in URL encoding with a plus for a space: "my+photos/a.txt" becomes "my
 * photos/a.txt".
 */
const typeScript = `import { GetObjectCommand, PutObjectCommand, S3Client } from '@aws-sdk/client-s3';

const s3 = new S3Client({});

export const handler = async (event: { Records: any[] }): Promise<void> => {
  for (const { s3: { bucket, object } } of event.Records) {
    const Key = decodeURIComponent(object.key.replaceAll('+', ' '));
    const { Body } = await s3.send(new GetObjectCommand({ Bucket: bucket.name, Key }));
    const text = await Body!.transformToString();
    await s3.send(new PutObjectCommand({ Bucket: bucket.name, Key: 'loud/' + Key, Body: text.toUpperCase() }));
  }
};
`;

/**
 * Here `upper()` works on bytes and changes ASCII letters alone, while `toUpperCase()` above also
 * turns é into É.
 */
const python = `from urllib.parse import unquote_plus
import boto3

s3 = boto3.client("s3")

def lambda_handler(event, context):
    for record in event["Records"]:
        bucket, key = record["s3"]["bucket"]["name"], unquote_plus(record["s3"]["object"]["key"])
        text = s3.get_object(Bucket=bucket, Key=key)["Body"].read()
        s3.put_object(Bucket=bucket, Key="loud/" + key, Body=text.upper())
`;

/** Write the text of each new file in "my photos/" in capitals to "loud/my photos/". */
export const shoutingFunctions = {
  TypeScript: { runtime: 'nodejs24.x', handler: 'index.handler', code: typeScript },
  Python: { runtime: 'python3.13', handler: 'handler.lambda_handler', code: python },
} satisfies Record<string, Partial<DeployParams>>;
