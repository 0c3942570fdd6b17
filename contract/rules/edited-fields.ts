/** Comes with a form's whole record: the fields that were edited in it, parted by commas. The others stay as stored. */
export const editedFieldsHeader = 'x-edited-fields';
