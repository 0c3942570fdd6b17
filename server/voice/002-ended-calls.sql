-- Whoever came in the moment in which a call ended stayed in it for good, and could come back into no other.
update voice.participants set status = 'left', left_at = ended_at
from voice.sessions
where sessions.id = session_id and ended_at is not null and status = 'joined';
