@logger.inject_lambda_context
@tracer.capture_lambda_handler
@metrics.log_metrics(capture_cold_start_metric=True)
def lambda_handler(event: Dict[str, Any], context: LambdaContext) -> Dict[str, Any]:
    records = event.get("Records", [])
    logger.info("Received S3 Intelligent-Tiering event", record_count=len(records))
    metrics.add_metric(name="IntelligentTieringEvents", unit=MetricUnit.Count, value=len(records))

    for record in records:
        bucket = record["s3"]["bucket"]["name"]
        key = urllib.parse.unquote_plus(record["s3"]["object"]["key"])
        logger.info("Object moved to Archive Access tier", bucket=bucket, key=key, event_time=record["eventTime"])

        # Your own logic belongs here, for example:
        # - tell users that it takes longer to read the object now
        # - update who keeps track of it
        # - report on costs

        metrics.add_metric(name="ArchiveAccessTierMoves", unit=MetricUnit.Count, value=1)

    return {"status": "success", "processed": len(records)}
