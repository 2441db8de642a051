def lambda_handler(event: Dict[str, Any], context: Any) -> Dict[str, Any]:
    records = event.get("Records", [])
    logger.info(f"Received S3 ObjectRemoved event with {len(records)} records")

    for record in records:
        bucket = record["s3"]["bucket"]["name"]
        key = urllib.parse.unquote_plus(record["s3"]["object"]["key"])
        logger.info(f"Object deleted: {bucket}/{key} ({record['eventName']})")

        # Your own logic belongs here.

    return {"status": "success", "processed": len(records)}
