"""A CD, DVD and Blu-ray recorder that speaks MMC, served over iSCSI. It is no real drive: it is
written from MMC-5 and libburn's cookbook, and strict where they are."""
