s3_client = boto3.client('s3', region_name='<region>')

def get_bucket_policy(bucket_name):
    """Read the policy of a bucket"""
    try:
        policy = s3_client.get_bucket_policy(Bucket=bucket_name).get('Policy')
        if policy:
            import json
            policy = json.loads(policy)
            print("Bucket Policy:")
            print(json.dumps(policy, indent=2))
            return policy
        return None
    except ClientError as e:
        if e.response['Error']['Code'] == 'NoSuchBucketPolicy':
            print("No policy exists for this bucket")
            return None
        print(f"Error getting bucket policy: {e}")
        raise

# Usage
get_bucket_policy('<bucketName>')
