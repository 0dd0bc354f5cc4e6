/** Words that PostgreSQL, MySQL, MariaDB or SQLite keep for themselves, and some that other servers do. */
const RESERVED = new Set(
  `
  abort accessible add all alter analyse analyze and any array as asc asensitive asymmetric authorization
  autoincrement before begin between bigint binary blob both by call cascade case cast change char character check
  collate collation column commit concurrently condition constraint continue convert create cross cube cume_dist
  current_catalog current_date current_role current_schema current_time current_timestamp current_user cursor
  database databases day_hour day_microsecond day_minute day_second dec decimal declare default deferrable delayed
  delete delete_domain_id dense_rank desc describe deterministic distinct distinctrow div do do_domain_ids double
  drop dual each else elseif empty enclosed end escape escaped except exists exit explain false fetch first_value
  float float4 float8 for force foreign freeze from full fulltext function generated get grant group grouping groups
  having high_priority hour_microsecond hour_minute hour_second if ignore ignore_domain_ids ilike in index infile
  initially inner inout insensitive insert int int1 int2 int3 int4 int8 integer intersect interval into is isnull
  iterate join json_table key keys kill lag last_value lateral lead leading leave left like limit linear lines load
  localtime localtimestamp lock long longblob longtext loop low_priority master_bind master_demote_to_replica
  master_demote_to_slave master_ssl_verify_server_cert match maxvalue mediumblob mediumint mediumtext middleint
  minute_microsecond minute_second mod modifies natural no_write_to_binlog not nothing notnull nth_value ntile null
  numeric of offset on only optimize optionally or order out outer outfile over overlaps page_checksum
  parse_vcol_expr partition percent_rank placing portion precision primary procedure purge raise range rank read
  read_write reads real recursive ref_system_id references regexp release rename repeat replace require resignal
  restrict return returning revoke right rlike role rollback row row_number rows schema schemas second_microsecond
  select sensitive separator session_user set show signal similar smallint some spatial specific sql sql_big_result
  sql_calc_found_rows sql_small_result sqlexception sqlstate sqlwarning ssl starting stats_auto_recalc
  stats_persistent stats_sample_pages stored straight_join symmetric system table tablesample terminated then
  tinyblob tinyint tinytext to trailing transaction trigger true undo union unique unlock unsigned update usage use
  user using utc_date utc_time utc_timestamp values varbinary varchar varcharacter variadic varying verbose view
  virtual when where while window with write xor year_month zerofill`
    .trim()
    .split(/\s+/),
);

/** A name as it stands in a script: in quotes where it has to be, or where its capitals count. */
export const quotedName = (name: string, isExact = false): string =>
  /^[a-z_][\w$]*$/i.test(name) && !isExact && !RESERVED.has(name.toLowerCase())
    ? name
    : `"${name.replaceAll('"', '""')}"`;

/** The same for a table whose schema may stand before its name, as in "sales.users". */
export const quotedPath = (name: string, isExact = false): string => {
  // Every dot counts as the border between a schema and a name, so "a.b" becomes two names and
  // comes out as a.b. A caller whose dot belongs to the name itself has to use quotedName instead.
  // More than two parts are treated in the same way, each on its own.
  const parts = name.split('.');
  // Each part is judged alone, so "sales.order" gives sales."order": only the reserved word gets
  // quotes. With isExact both parts get them, and "core.Users" gives "core"."Users". Quotes around
  // the whole path would make it one name with a dot in it, which a server looks up as a single
  // table. That is just what is wanted where a part is empty: ".users" or "users." can't be a
  // schema with a table, so every(Boolean) fails and the text is quoted as one name, ".users" with
  // its dot inside. A name without a dot is a single part and comes out as quotedName gives it.
  return parts.every(Boolean) ? parts.map(part => quotedName(part, isExact)).join('.') : quotedName(name, isExact);
};
