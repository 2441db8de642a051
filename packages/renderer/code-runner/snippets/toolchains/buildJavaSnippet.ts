/*
 * Holds the Java side of the snippet generator: helper methods, statement bodies and a program
 * skeleton, all as text that toolchainBuilder assembles into one class. For a requested operation
 * the builder quotes the parameters as Java literals, picks one body, adds the helpers that body
 * relies on and passes everything to the skeleton. Nothing here calls S3; the templates only have
 * to yield Java that compiles, so a body, its helper and the fixed import list must be changed
 * together.
 */
import { indented, SNIPPET_DELETE_BATCH, sampleSid, toolchainBuilder } from './toolchainBuilder.ts';

/**
 * Keeps backslashes as typed. The policy helper needs this: `\\s` must reach the Java source with
 * both backslashes, so that the Java string holds the regex `\s`.
 */
const { raw } = String;

/**
 * The download helper deletes an existing file first, because `ResponseTransformer.toFile` refuses
 * to overwrite one. Deletion works in slices: 2500 keys give 0–1000, 1000–2000 and 2000–2500, with
 * `Math.min` keeping the last one in range, and no keys means no request. S3 can report failed
 * keys inside a successful response, so each response is checked, and a batch with errors stops
 * the later ones. The bucket helper calls the deletion helper, so both must be emitted together.
 * The policy helper puts its statement at the head of the list, or writes the policy back
 * unchanged if the quoted Sid already occurs.
 */
const functions = {
  download: `static void downloadObject(S3Client s3, String bucket, String key, Path path) throws Exception {
    Files.deleteIfExists(path);
    GetObjectRequest request = GetObjectRequest.builder().bucket(bucket).key(key).build();
    s3.getObject(request, ResponseTransformer.toFile(path));
    System.out.println("downloaded " + bucket + "/" + key + " to " + path + " (" + Files.size(path) + " bytes)");
}
`,
  upload: `static void uploadFile(S3Client s3, String bucket, String key, Path path) {
    PutObjectRequest request = PutObjectRequest.builder().bucket(bucket).key(key).build();
    PutObjectResponse response = s3.putObject(request, RequestBody.fromFile(path));
    System.out.println("uploaded " + path + " to " + bucket + "/" + key + " (ETag " + response.eTag() + ")");
}
`,
  deleteObjects: `// DeleteObjects takes up to ${SNIPPET_DELETE_BATCH} keys in one request.
static void deleteObjects(S3Client s3, String bucket, List<String> keys) {
    for (int start = 0; start < keys.size(); start += ${SNIPPET_DELETE_BATCH}) {
        List<ObjectIdentifier> objects = new ArrayList<>();
        for (String key : keys.subList(start, Math.min(start + ${SNIPPET_DELETE_BATCH}, keys.size()))) {
            objects.add(ObjectIdentifier.builder().key(key).build());
        }
        Delete delete = Delete.builder().objects(objects).quiet(true).build();
        DeleteObjectsResponse response =
            s3.deleteObjects(DeleteObjectsRequest.builder().bucket(bucket).delete(delete).build());
        for (S3Error error : response.errors()) {
            System.out.println("failed to delete " + error.key() + ": " + error.message());
        }
        if (!response.errors().isEmpty()) {
            throw new IllegalStateException(response.errors().size() + " objects were not deleted");
        }
    }
    System.out.println("deleted " + keys.size() + " objects");
}
`,
  emptyBucket: `// Removes current objects only: a versioned bucket keeps its noncurrent versions.
static void emptyBucket(S3Client s3, String bucket) {
    ListObjectsV2Request request = ListObjectsV2Request.builder().bucket(bucket).build();
    for (ListObjectsV2Response page : s3.listObjectsV2Paginator(request)) {
        List<String> keys = new ArrayList<>();
        for (S3Object object : page.contents()) {
            keys.add(object.key());
        }
        if (!keys.isEmpty()) {
            deleteObjects(s3, bucket, keys);
        }
    }
}
`,
  addStatement: raw`// A new policy replaces the old one, so this adds the statement to those that are there.
static void addStatement(S3Client s3, String bucket, String sid, String statement) {
    String policy;
    try {
        policy = s3.getBucketPolicy(GetBucketPolicyRequest.builder().bucket(bucket).build()).policy();
        String[] parts = policy.split("\"Statement\"\\s*:\\s*\\[", 2);
        if (parts.length < 2) {
            throw new IllegalStateException("the statements of the policy are not in a list");
        }
        if (!policy.contains("\"" + sid + "\"")) {
            policy = parts[0] + "\"Statement\":[" + statement + "," + parts[1];
        }
    } catch (S3Exception error) {
        if (!"NoSuchBucketPolicy".equals(error.awsErrorDetails().errorCode())) {
            throw error;
        }
        policy = "{\"Version\":\"2012-10-17\",\"Statement\":[" + statement + "]}";
    }
    s3.putBucketPolicy(PutBucketPolicyRequest.builder().bucket(bucket).policy(policy).build());
}
`,
};

const print = (value: string) => `System.out.println(${value});`;

/** Writes programs for the AWS SDK for Java v2. */
export const buildJavaSnippet = toolchainBuilder({
  language: 'java',
  label: 'Java',
  functions,
  // The values arrive already quoted and escaped as Java literals, so they are inserted without
  // quotes of their own; `sampleSid` is plain text and gets its quotes in the template. The rest
  // object holds both file paths and the policy statement.
  bodies({ bucket, key, prefix, region, sourceBucket, sourceKey, destBucket, destKey, ...more }) {
    /** A call of an action, whose request has the same name. */
    const call = (action: string, fields = '') => {
      // The SDK names a request class after its method with a capital first letter:
      // `listObjectsV2` gives `ListObjectsV2Request`.
      const request = `${action[0]!.toUpperCase()}${action.slice(1)}Request`;
      return `s3.${action}(${request}.builder().bucket(${bucket})${fields}.build())`;
    };
    // Every body is built on each call, and the builder then picks one by operation name, so these
    // keys must match the names callers pass. A body that uses a helper also needs an entry in
    // `neededFunctions`. That includes helpers mentioned only in a Java comment, such as
    // `emptyBucket`, so that the line works once it is uncommented.
    return {
      listBucketObjects: `for (S3Object object : ${call('listObjectsV2', `.prefix(${prefix})`)}.contents()) {
    System.out.println(object.key() + " (" + object.size() + " bytes)");
}`,
      getBucketInfo: print(`${call('getBucketLocation')}.locationConstraintAsString()`),
      createBucket: print(call('createBucket')),
      deleteBucket: `// Optional and permanent: delete every object first. The bucket must be empty.
// emptyBucket(s3, ${bucket});
${call('deleteBucket')};
${print('"bucket deleted"')}`,
      getObject: `downloadObject(s3, ${bucket}, ${key}, Paths.get(${more.downloadPath}));`,
      putObject: `uploadFile(s3, ${bucket}, ${key}, Paths.get(${more.uploadPath}));`,
      deleteObject: `${call('deleteObject', `.key(${key})`)};
${print('"object deleted"')}
// Batch: deleteObjects(s3, ${bucket}, List.of(${key}, "another-key"));`,
      copyObject: `CopyObjectRequest request = CopyObjectRequest.builder()
    .sourceBucket(${sourceBucket})
    .sourceKey(${sourceKey})
    .destinationBucket(${destBucket})
    .destinationKey(${destKey})
    .build();
${print('s3.copyObject(request)')}`,
      getObjectUrl: `try (S3Presigner presigner = S3Presigner.builder().region(Region.of(${region})).build()) {
    GetObjectRequest object = GetObjectRequest.builder().bucket(${bucket}).key(${key}).build();
    GetObjectPresignRequest request = GetObjectPresignRequest.builder()
        .signatureDuration(Duration.ofMinutes(15))
        .getObjectRequest(object)
        .build();
    System.out.println(presigner.presignGetObject(request).url());
}`,
      getBucketPolicy: print(`${call('getBucketPolicy')}.policy()`),
      putBucketPolicy: `// This statement refuses outdated encryption, and gives nobody a right.
String statement = ${more.statement};
addStatement(s3, ${bucket}, "${sampleSid}", statement);
${print('"policy updated"')}`,
      deleteBucketPolicy: `${call('deleteBucketPolicy')};\n${print('"policy deleted"')}`,
      getBucketVersioning: print(`${call('getBucketVersioning')}.statusAsString()`),
      getLifecycleConfiguration: print(`${call('getBucketLifecycleConfiguration')}.rules()`),
      getBucketNotifications: print(call('getBucketNotificationConfiguration')),
      getBucketReplication: print(`${call('getBucketReplication')}.replicationConfiguration()`),
    };
  },
  // Nothing may follow this statement in the same block, since Java rejects unreachable code; the
  // skeleton puts only closing braces after the body.
  fail: (message) => `throw new UnsupportedOperationException(${message});`,
  // The imports are the same for every operation, as Java accepts unused ones. Without helpers
  // `functions` is an empty string and adds nothing; otherwise its final line break plus the one
  // added here leave a blank line before `main`.
  skeleton: ({ region, functions, body }) => `import java.nio.file.Files;
import java.nio.file.Path;
import java.nio.file.Paths;
import java.time.Duration;
import java.util.ArrayList;
import java.util.List;
import software.amazon.awssdk.core.sync.RequestBody;
import software.amazon.awssdk.core.sync.ResponseTransformer;
import software.amazon.awssdk.regions.Region;
import software.amazon.awssdk.services.s3.S3Client;
import software.amazon.awssdk.services.s3.model.*;
import software.amazon.awssdk.services.s3.presigner.S3Presigner;
import software.amazon.awssdk.services.s3.presigner.model.GetObjectPresignRequest;

public class Example {
${functions && `${indented(functions, '    ')}\n`}    public static void main(String[] args) throws Exception {
        try (S3Client s3 = S3Client.builder().region(Region.of(${region})).build()) {
${indented(body, '            ')}
        }
    }
}
`,
});
