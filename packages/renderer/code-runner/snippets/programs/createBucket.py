s3_client = boto3.client('s3', region_name='<region>')

def create_bucket(bucket_name, region='<region>'):
    """Create a bucket"""
    try:
        if region == 'us-east-1':
            s3_client.create_bucket(Bucket=bucket_name)
        else:
            s3_client.create_bucket(
                Bucket=bucket_name,
                CreateBucketConfiguration={'LocationConstraint': region}
            )
        print(f"Bucket '{bucket_name}' created successfully")
    except ClientError as e:
        if e.response['Error']['Code'] == 'BucketAlreadyOwnedByYou':
            print("Bucket already exists")
        else:
            print(f"Error creating bucket: {e}")
            raise

# Usage
create_bucket('<bucketName>')
