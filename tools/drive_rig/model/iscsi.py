"""As much of an iSCSI target (RFC 7143) as Linux needs: one command at a time, a drive per LUN."""
import socket
import socketserver
import threading
import time

from .scsi import Sense, number, pack

NOP_OUT, COMMAND, TASK_MANAGEMENT, LOGIN, DATA_OUT, LOGOUT = 0x00, 0x01, 0x02, 0x03, 0x05, 0x06
NOP_IN, RESPONSE, LOGIN_RESPONSE, DATA_IN, READY_TO_TRANSFER = 0x20, 0x21, 0x23, 0x25, 0x31
IMMEDIATE = 0x40
FINAL, READS, WRITES, UNDERFLOW, WITH_STATUS = 0x80, 0x40, 0x20, 0x02, 0x01
CHECK_CONDITION = 2
REPORT_LUNS = 0xa0
NO_TAG = 0xffffffff
SEGMENT = 1 << 18
OUR_KEYS = {'HeaderDigest': 'None', 'DataDigest': 'None', 'AuthMethod': 'None', 'InitialR2T': 'Yes',
            'ImmediateData': 'Yes', 'MaxRecvDataSegmentLength': SEGMENT}
DECLARED_KEYS = 'InitiatorName', 'InitiatorAlias', 'TargetName', 'SessionType'


class Connection(socketserver.StreamRequestHandler):
    """Its server has a list `drives`."""

    def handle(self):
        self.request.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
        self.status_number = self.command_number = 0
        self.waiting, self.unanswered, self.answering = [], set(), threading.Lock()
        try:
            while True:
                request = self.waiting.pop(0) if self.waiting else self.receive()
                with self.answering:
                    self.answer(*request)
        except (EOFError, ConnectionError):
            pass

    def receive(self):
        header = self.rfile.read(48)
        if len(header) < 48:
            raise EOFError
        self.rfile.read(header[4] * 4)
        length = number(header[5:8])
        return header, self.rfile.read(length + -length % 4)[:length]

    def send(self, code, flags, request, data=b'', status=0, tag=0, tail=(0, 0, 0), counts=True):
        window = self.status_number, self.command_number, self.command_number + 8 & NO_TAG
        self.request.sendall(pack('BBxBI', code, flags, status, len(data)) + request[8:20] +
                             pack('7I', tag, *window, *tail) + data + bytes(-len(data) % 4))
        self.status_number += counts

    def answer(self, header, data):
        code = header[0] & 0x3f
        self.command_number = number(header[24:28]) + (not header[0] & IMMEDIATE) & NO_TAG
        if code == COMMAND and self.server.drives[header[9]].faults.silent:
            self.unanswered.add(header[16:20])
            threading.Thread(target=self.execute_late, args=(header, data), daemon=True).start()
        elif code == COMMAND:
            self.execute(header, data)
        elif code == LOGIN:
            self.log_in(header, data)
        elif code == NOP_OUT:
            self.send(NOP_IN, FINAL, header, data, tag=NO_TAG)
        elif code in (TASK_MANAGEMENT, LOGOUT):
            # The kernel's timeout for a silent drive is over.
            self.unanswered.clear()
            self.send(code | 0x20, FINAL, header)

    def log_in(self, header, data):
        theirs = dict(pair.split('=', 1) for pair in data.decode().split('\0') if pair)
        agreed = {key: OUR_KEYS.get(key, value) for key, value in theirs.items()
                  if key not in DECLARED_KEYS}
        if 'TargetName' in theirs:
            agreed['TargetPortalGroupTag'] = 1
        with_session = header[:14] + b'\0\x01' + header[16:]
        self.send(LOGIN_RESPONSE, header[1] & 0x8f, with_session,
                  ''.join(f'{key}={value}\0' for key, value in agreed.items()).encode())

    def execute_late(self, header, data):
        """Once the drive is no longer silent. Others go on meanwhile."""
        while self.server.drives[header[9]].faults.silent:
            time.sleep(0.01)
        with self.answering:
            if header[16:20] in self.unanswered:
                self.unanswered.remove(header[16:20])
                self.execute(header, data)

    def fetch_rest(self, header, data, length):
        self.send(READY_TO_TRANSFER, FINAL, header, tag=1, tail=(0, len(data), length - len(data)),
                  counts=False)
        while len(data) < length:
            other, more = self.receive()
            if other[0] & 0x3f == DATA_OUT:
                data += more
            else:
                self.waiting.append((other, more))
        return data

    def execute(self, header, data):
        drives, length, cdb = self.server.drives, number(header[20:24]), header[32:48]
        if header[1] & WRITES and len(data) < length:
            data = self.fetch_rest(header, data, length)
        try:
            if cdb[0] == REPORT_LUNS:
                result = pack('I4x', 8 * len(drives))
                result += b''.join(pack('H6x', lun) for lun in range(len(drives)))
            else:
                result = drives[header[9]].execute(cdb, data)
        except Sense as failure:
            key, code, qualifier = failure.args[0]
            sense = pack('HBxB4xB4xBB4x', 18, 0x70, key, 10, code, qualifier)
            self.send(RESPONSE, FINAL, header, sense, status=CHECK_CONDITION)
            return
        self.send_result(header, result[:length], length if header[1] & READS else 0)

    def send_result(self, header, result, expected):
        missing = max(expected - len(result), 0)
        ending = FINAL | (UNDERFLOW if missing else 0)
        if not result:
            self.send(RESPONSE, ending, header, tail=(0, 0, missing))
        for index, at in enumerate(range(0, len(result), SEGMENT)):
            last = at + SEGMENT >= len(result)
            self.send(DATA_IN, ending | WITH_STATUS if last else 0, header, result[at:at + SEGMENT],
                      tag=NO_TAG, tail=(index, at, missing if last else 0), counts=last)
