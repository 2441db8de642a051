s3 = boto3.client('s3', region_name='<region>')

def get_bucket_versioning(bucket_name):
    response = s3.get_bucket_versioning(Bucket=bucket_name)
    print(f"Status: {response.get('Status', 'Disabled')}")
    print(f"MFA Delete: {response.get('MFADelete', 'Disabled')}")
    return response

get_bucket_versioning('<bucketName>')
