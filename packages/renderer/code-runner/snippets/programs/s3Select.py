s3 = boto3.client('s3', region_name='<region>')

def query_s3(bucket_name, key, expression):
    response = s3.select_object_content(
        Bucket=bucket_name,
        Key=key,
        ExpressionType='SQL',
        Expression=expression,
        InputSerialization={'CSV': {'FileHeaderInfo': 'USE'}},
        OutputSerialization={'JSON': {}}
    )
    # A character can arrive in two pieces, so they are joined before they are read
    records = [event['Records']['Payload'] for event in response['Payload'] if 'Records' in event]
    result = b''.join(records).decode('utf-8')
    print(result)
    return result

query_s3('<bucketName>', '<key>', 'SELECT * FROM s3object s LIMIT 10')
