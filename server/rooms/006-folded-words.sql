-- Rooms are found by the same rule as notes: also whoever types ا finds آ.
update rooms.rooms set words = array_to_tsvector(array(
  select distinct translate(word, 'آأإٱةۀەؤئ', 'ااااهههوی') from unnest(tsvector_to_array(words)) word
)) where array_to_string(tsvector_to_array(words), ' ') ~ '[آأإٱةۀەؤئ]';
